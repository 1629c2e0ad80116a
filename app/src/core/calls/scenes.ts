/*
 * Gives typed functions for learning words by scenes and from photos. A scene session is started
 * without an id; resuming, events, stage changes, completion and retry then each need the
 * session's id as first argument. The photo calls name their subject in the body instead.
 */
import { callAbout, callTo, lookAt } from "./callTo";

export const askForScene = callTo("/kq/scene-vocabulary/recommend");
export const loadScenePreview = lookAt("/kq/scene-vocabulary/preview/:id");
export const startSceneSession = callTo("/kq/scene-vocabulary/session/start");
export const resumeSceneSession = lookAt("/kq/scene-vocabulary/session/:id/resume");
/**
 * postSceneEvents("s1", body) hands apiClient the path with ":id" still in it and the id "s1"
 * beside the body, as an option.
 */
export const postSceneEvents = callAbout("/kq/scene-vocabulary/session/:id/events");
export const transitionSceneStage = callAbout("/kq/scene-vocabulary/session/:id/transition");
export const completeSceneSession = callAbout("/kq/scene-vocabulary/session/:id/complete");
export const retrySceneSession = callAbout("/kq/scene-vocabulary/session/:id/retry");

/** Others may have taken photos just before her. */
const patienceMs = 100_000;

export const listPhotoScenes = callTo("/kq/seed/image/word/list/v2");
/**
 * Only analysing and retrying a block get the 100 seconds; the other photo calls set no limit of
 * their own.
 */
export const analyzePhotoScene = callTo("/kq/seed/image/word/scene/analyze", patienceMs);
export const retryPhotoSceneBlock = callTo("/kq/seed/image/word/scene/retry", patienceMs);
export const savePhotoScene = callTo("/kq/seed/image/word/scene/save");
export const discardPhotoScene = callTo("/kq/seed/image/word/scene/discard");
export const getScenePhoto = callTo("/kq/seed/image/word/photo");
export const removePhotoScene = callTo("/kq/seed/image/word/remove");
