import { backgroundAudio } from "../../platform/backgroundAudio";
import { showToast } from "../../platform/dialogs";
import { getChineseSpeechUrl } from "../../study/speechUrl";

/** What the lock screen shows of somebody who listens. */
export function lockScreenOf(title: string) {
  backgroundAudio.setTitle(title);
  backgroundAudio.setSinger("Velmo单词");
  backgroundAudio.setEpname("");
  backgroundAudio.setCoverImgUrl("/resource/zuzozaz/img/appImage/appiconsmall.png");
}

const message = "网络断开了，连上后接着播放";
/** Nobody looks at a phone in a pocket, so she is told by ear too. */
export const lostNetwork = {
  waits: (repeats: boolean) => showToast(repeats ? "网络断开了，先重复听过的" : message),
  waitingNotice: () => getChineseSpeechUrl(message),
};
