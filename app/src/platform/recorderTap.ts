/** Runs beside the page, where sound is made: hands on what the microphone hears, a sixteenth of a second at a time. */
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}
declare function registerProcessor(name: string, processor: new () => AudioWorkletProcessor): void;

class RecorderTap extends AudioWorkletProcessor {
  private heard = new Float32Array(1024);
  private length = 0;

  process([input]: Float32Array[][]) {
    const samples = input?.[0];
    if (!samples) return true;
    this.heard.set(samples, this.length);
    this.length += samples.length;
    if (this.length >= this.heard.length) {
      this.port.postMessage(this.heard, [this.heard.buffer]);
      this.heard = new Float32Array(1024);
      this.length = 0;
    }
    return true;
  }
}
registerProcessor("recorder-tap", RecorderTap);
