/** What a spelled card is worth: 5 without a wrong letter on the way, one less for each, and never nothing. */
export const spellingGrade = (wrongLetters: number) => Math.max(1, 5 - wrongLetters);
