import { shallowRef } from "vue";
import { session as kept } from "../../../platform/storage";
import { roomEvents } from "../../events";
import { roomState } from "../../state";
import { loadStudySession, type StudySession } from "./clock";

const STUDY_SESSION_KEY = "velmo.zoluPet.study";

/** The clock that runs or rests; none while she doesn't study with him. It outlasts a reload of the page. */
export const study = shallowRef(loadStudySession(kept.read(STUDY_SESSION_KEY)));
export function setStudy(next?: StudySession) {
  study.value = next && { ...next, account: next.account ?? roomState.account };
  kept.write(STUDY_SESSION_KEY, study.value);
}
// The browser may have another learner by now, who hasn't studied all that time.
roomEvents.on("zolu-wallet", () => {
  const { account } = roomState;
  if (study.value && study.value.account !== account) setStudy(study.value.account ? undefined : study.value);
});
