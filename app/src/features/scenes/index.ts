export {
  describeSceneNoMatch,
  openSceneStudy,
  recommendScene,
  SCENE_STUDY_ENTRY_ENABLED,
  toSceneCandidates,
} from "./recommend";
