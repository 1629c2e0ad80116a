/** Words that are said in two ways, by their meaning or part of speech: a phone can't be told which one is meant. */
const twoReadings = new Set(
  (
    "abuse advocate affect alternate appropriate approximate articulate associate attribute bass bow close combat " +
    "combine compact complex compound conduct conflict conscript console consort construct content contest " +
    "contract contrast converse convert convict coordinate decrease defect degenerate delegate deliberate desert " +
    "digest discharge discount dove duplicate elaborate entrance escort essay estimate excuse exploit export " +
    "extract ferment fragment graduate house impact import implant incense incline increase initiate insert insult " +
    "intern intimate invalid lead learned live lives minute moderate object overlap perfect permit " +
    "polish precipitate predicate present proceeds process produce progress project protest rebel record recount " +
    "refill refund refuse reject replay research reprint resume row segment separate sewer shower sow subject " +
    "subordinate survey suspect syndicate tear torment transfer transform transplant transport upset use used uses " +
    "wind wound read aged august blessed"
  ).split(" "),
);

/**
 * The list is in lower case, so " Close " has to be trimmed and lowered to be found. The whole
 * text must match: "lives" counts because it is listed itself, while "closes" and "close to"
 * don't. In `sayWord` a true answer takes the phone's own voice out of the sources, so such a word
 * fails when neither its recording nor the spoken address can be played.
 */
export const hasTwoReadings = (word: string) => twoReadings.has(word.trim().toLowerCase());
