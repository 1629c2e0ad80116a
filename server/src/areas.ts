/** The areas that keep tables, each after those that it refers to. Imports run the same way; lint sees to it. */
export const areas = [
  "accounts",
  "words",
  "books",
  "sentences",
  "study",
  "analytics",
  "speech",
  "groups",
  "games",
  "coins",
  "cards",
  "library",
  "media",
  "tutor",
  "reading",
  "chapters",
  "scenes",
  "stories",
  "pet",
  "friends",
  // one a line, so that two people can each add one
];
