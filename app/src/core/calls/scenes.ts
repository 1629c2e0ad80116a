import { callAbout, callTo, lookAt } from "./callTo";

export const askForScene = callTo("/kq/scene-vocabulary/recommend");
export const loadScenePreview = lookAt("/kq/scene-vocabulary/preview/:id");
export const startSceneSession = callTo("/kq/scene-vocabulary/session/start");
export const resumeSceneSession = lookAt("/kq/scene-vocabulary/session/:id/resume");
export const postSceneEvents = callAbout("/kq/scene-vocabulary/session/:id/events");
export const transitionSceneStage = callAbout("/kq/scene-vocabulary/session/:id/transition");
export const completeSceneSession = callAbout("/kq/scene-vocabulary/session/:id/complete");
export const retrySceneSession = callAbout("/kq/scene-vocabulary/session/:id/retry");
