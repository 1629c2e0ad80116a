import { base64Of } from "../../platform/base64";
import { Hitch } from "../../platform/hitch";
import { openRecorder, RecorderBusy, type Recorder } from "../../platform/recorder";

const longestSeconds = 15;
/** Shorter is a tap, not a word. */
const shortestMs = 350;
const tooShort = () => new Hitch("请按住说话，松开发送");
const deaf = () => new Hitch("麦克风未开启或录音失败，可以输入文字");

async function open() {
  try {
    return await openRecorder();
  } catch (error) {
    if (error instanceof RecorderBusy) throw new Hitch("上一段录音正在结束");
    if (error instanceof DOMException && error.name === "NotAllowedError") throw deaf();
    throw new Hitch("此设备暂时无法录音，可以输入文字");
  }
}

/** What she says while she holds the button: one recording at a time, named by who asked for it. */
export function createPushToTalk() {
  type Speech = { id: string; recorder?: Recorder; isReleased?: boolean };
  let current: Speech | undefined;

  /** Answers when she lets go, with the recording as it travels inside a call. */
  async function listen(id: string) {
    if (current) throw new Hitch("上一段录音正在结束");
    const mine: Speech = (current = { id });
    try {
      const recorder = await open();
      if (mine.isReleased) {
        recorder.cancel();
        throw tooShort();
      }
      mine.recorder = recorder;
      const started = performance.now();
      const recording = await recorder.record(longestSeconds).catch(() => {
        throw deaf();
      });
      recording?.forget();
      if (!recording || performance.now() - started < shortestMs) throw tooShort();
      return await base64Of(recording.file);
    } finally {
      current = undefined;
    }
  }

  /** Ends the recording of that name, or any; another one goes on. */
  function release(id?: string, isCancelled = false) {
    if (!current || (id !== undefined && id !== current.id)) return;
    current.isReleased = true;
    if (isCancelled) current.recorder?.cancel();
    else current.recorder?.stop();
  }
  return { listen, release };
}
