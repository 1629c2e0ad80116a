/** The learner whom the token names. What a body says about a user is a request to look, and is checked. */
export type Learner = { id: number; userNo: string };

/** No learner has this number: whoever asks for its study finds an empty one. */
export const nobody = 0;
