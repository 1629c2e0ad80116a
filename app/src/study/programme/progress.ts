import type { Body } from "@velmo/protocol";
import { newRequestId } from "@velmo/rules";
import { tellProgramProgress } from "../../core/calls/media";
import { hasToken } from "../../core/session";
import { createSubmitQueue } from "../../core/submitQueue";

type Progress = Extract<Body<"/kq/seed/youtube/sentence/relation/update">, { actionType: "progress" }>;
type Report = Pick<Progress, "videoId" | "positionSecond" | "heard"> & { at: number };

const queue = createSubmitQueue<Report>("programme-progress", {
  async send({ at, ...report }) {
    await tellProgramProgress({ ...report, actionType: "progress", msAgo: Math.max(0, Date.now() - at) });
  },
});
queue.start();

/** Stands in where no programme of the server was asked for. */
export const isSample = (videoId: string) => /^$|^(video|audio)-/.test(videoId);

/** How far she is in a film: the server hears of it as soon as it can, also from a pocket and after a tunnel. */
export function reportProgress(report: Omit<Report, "at">) {
  if (!hasToken() || isSample(report.videoId)) return;
  queue.add({ ...report, at: Date.now() }, newRequestId("film"));
  void queue.sendAll();
}

/** Before anybody asks where she stopped. */
export const progressSent = () => queue.sendAll();
