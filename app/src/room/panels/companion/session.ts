import { shallowRef } from "vue";
import { session as kept } from "../../../platform/storage";
import { loadStudySession, type StudySession } from "./clock";

const STUDY_SESSION_KEY = "velmo.zoluPet.study";

/** The clock that runs or rests; none while she doesn't study with him. It outlasts a reload of the page. */
export const study = shallowRef(loadStudySession(kept.read(STUDY_SESSION_KEY)));
export function setStudy(next?: StudySession) {
  study.value = next;
  kept.write(STUDY_SESSION_KEY, next);
}
