import { addressWith } from "../platform/pages/address";

/*
 * Every address that the app opens is written here and in `routes.ts`, nowhere else: a page that needs another one
 * asks for `links.word("thunder")`. The types name what a page reads from its address, where all is text:
 * `pageQuery<BookQuery>()`.
 */

/** Words for the next page to work with, as `handOverWords` gives them. */
type Words = { wordIds?: string; wordsKey?: string };

/** What the page of word lists shows, by the number that stands in its address as `from`. */
export const wordListKinds = {
  learned: 2,
  reviewPlan: 4,
  today: 5,
  reviews: 6,
  given: 7,
  book: 8,
  notebook: 9,
} as const;
export type WordListKind = keyof typeof wordListKinds;
export type WordListQuery = Words & {
  from?: string;
  /** For a book: a system book, one of the learner's own, or a list such as "personal:mistakes". */
  bookId?: string;
  photoWords?: string;
  /** Today's plan: 1 for the reviews. */
  current?: string;
  /** Learned words: 1 for those of all books. */
  current2?: string;
  /** Today's plan: 1 for what is done already. Reviews: 1 for those of all books. */
  filterType?: string;
  cardBookId?: string;
  readingArticleUid?: string;
  readingBodyVersion?: string;
};
export const wordListPage = "/pagesD/ipa_home/words/bookWordsList";
export function wordListKind(from: string | undefined): WordListKind | undefined {
  return (Object.keys(wordListKinds) as WordListKind[]).find((kind) => wordListKinds[kind] === Number(from));
}

export type BookQuery = {
  bookId?: string;
  /** Above 0 for a learner's own book. */
  from?: string;
  /** The unit: by its number in a learner's own book, else by its name. */
  tagId?: string;
  unitId?: string;
  /** 1 for the book that she is learning. */
  studyFlag?: string;
  /** Whose book it is, and whether it came by a link: then it is only read. */
  userNo?: string;
  shareFlag?: string;
  analyticsGroupId?: string;
  /** 1 right after the book was made. */
  createFirstUnit?: string;
};

export type WordDetailQuery = Words & {
  /** A spelling; `current` says which of its words comes first. */
  words?: string;
  current?: string;
  /** Where in the handed words to begin. */
  index?: string;
  bookId?: string;
  /** 1 or 2: opened to study words one after the other. */
  simple?: string;
  shareFlag?: string;
  cardSessionId?: string;
};

/** Where a sentence book comes from, by the text that stands in its address as `from`. */
export const sentenceBookSources = {
  /** A unit of a word book, by its name (`unitId`), or of a learner's own word book, by its number (`tagId`). */
  wordBookUnit: "0",
  ownWordBookUnit: "1",
  /** The sentences that she has kept one by one. */
  saved: "4",
  textbook: "5",
  own: "6",
  /** The texts that belong to a system word book. */
  lessons: "7",
} as const;
export type SentenceBookSource = (typeof sentenceBookSources)[keyof typeof sentenceBookSources];
export type SentenceBookQuery = {
  from?: string;
  bookId?: string;
  unitId?: string;
  tagId?: string;
  createFirstUnit?: string;
  /** Whose book it is, when she shares it. */
  userNo?: string;
};
export type SentencePracticeQuery = {
  /** Which exercise: see `sentencePracticeModes`. */
  pageIndex?: string;
  index?: string;
  /** "0" a system book's unit and "7" an own book's by `unitId`, "1" an own book's by `tagId`. */
  from?: string;
  bookId?: string;
  unitId?: string;
  tagId?: string;
  /** Whose book it is, when she shares it. */
  userNo?: string;
  /** "youtubeFavorites" for the sentences kept from films, of one film with `videoId`. */
  source?: string;
  videoId?: string;
};

export type PracticeQuery = Words & {
  /** Which exercise. */
  type?: string;
  index?: string;
  /** The book that is learned; `practiceBookId` only tells where the words came from. */
  bookId?: string;
  practiceBookId?: string;
  review?: string;
  analyticsGroupId?: string;
  cardSessionId?: string;
  /** The report whose wrong words come again, or with `reportAll` all of them. */
  reportRetry?: string;
  reportAll?: string;
};
export type CardPracticeQuery = { cardIds?: string; cardId?: string; reportRetry?: string; reportAll?: string };
export type GameQuery = Words & { index?: string; review?: string; resume?: string };
export type WordPlayerQuery = {
  /** "queue": the words were put into the store. */
  source?: string;
  wordIds?: string;
  index?: string;
  words?: string;
  current?: string;
  bookId?: string;
  /** Whose book it is, when she shares it. */
  userNo?: string;
  unit?: string;
  word?: string;
};

export type ArticleQuery = {
  articleUid: string;
  /** The server knows which one is offered now. */
  bodyVersion?: string;
  /** The sentence to open at. */
  sentenceUid?: string;
};
export type MediaStudyQuery = {
  /** The programme's. */
  id?: string;
  channelId?: string;
  /** "read" opens it as a text, at the sentence that the other two name. */
  mode?: string;
  sentenceIndex?: string;
  sentenceMd5?: string;
};
export type MediaPracticeQuery = { id?: string; channelId?: string; sentenceId?: string };
export type ChapterQuery = {
  libraryLevelCode?: string;
  articleId?: string;
  seriesId?: string;
  bookId?: string;
  versionId?: string;
  passageId?: string;
  sentenceId?: string;
};
export type ThemeReaderQuery = {
  episodeUid?: string;
  caseUid?: string;
  levelCode?: string;
  sentenceUid?: string;
  /** A place that is the same at every level, such as "a7". */
  sentenceAnchor?: string;
  resumePlayback?: string;
};

/** An address may be given numbers; the page reads them as text. */
const to =
  <Query extends object = Record<never, string>>(page: string) =>
  (query: { [Key in keyof Query]?: string | number } = {}) =>
    addressWith(page, query);

const wordList = to<WordListQuery>(wordListPage);
const wordDetail = to<WordDetailQuery>("/pagesA/ipa_home/wordDetail/wordDetail");
const battle = to<Words & { fromType?: string }>("/pagesB/ipa_home/cardLevel/cardLevelMain");

/** Where each page is: `navigateTo(links.word("thunder"))`, `canOpen(links.cards())`. */
export const links = {
  home: to("/pages/ipa_home/words/wordHome"),
  media: to("/pages/video/index"),
  pet: to("/pages/pet/index"),
  me: to("/pages/mine/my"),
  login: to("/pages/login/login"),
  /** A document, in a frame of ours. */
  document: to<{ url: string; title: string }>("/pages/common/webview"),

  catalogue: to("/pagesD/ipa_home/words/bookList"),
  myBooks: to("/pagesD/ipa_home/words/myBooks"),
  ownWordBooks: to("/pagesC/ipa_home/books/myWordBooks"),
  book: to<BookQuery>("/pagesD/ipa_home/words/bookWords"),
  bookStatistics: to<{ bookId: string }>("/pagesA/ipa_home/wordDetail/bookStatics"),
  /** A book's units, to choose from for one kind of practice. */
  units: to<{ bookId: string; type: string }>("/pagesD/ipa_home/words/unitList"),

  learnedWords: (ofAllBooks?: boolean) =>
    wordList({ from: wordListKinds.learned, current2: ofAllBooks ? 1 : undefined }),
  reviewPlan: () => wordList({ from: wordListKinds.reviewPlan }),
  todaysWords: (bookId?: string, which?: "new" | "learned" | "review") =>
    wordList({
      bookId,
      from: wordListKinds.today,
      current: which && (which === "review" ? 1 : 0),
      filterType: which === "learned" ? 1 : undefined,
    }),
  reviewsOfAllBooks: () => wordList({ from: wordListKinds.reviews, filterType: 1 }),
  /** All words of a book, or of a list such as "personal:mistakes". */
  wordsOfBook: (bookId: string) => wordList({ bookId, from: wordListKinds.book }),
  wordsOfCardBook: (bookId: string, cardBookId: string) => wordList({ bookId, cardBookId, from: wordListKinds.book }),
  wordNotebook: () => wordList({ from: wordListKinds.notebook }),
  givenWords: (words: Words) => wordList({ ...words, from: wordListKinds.given }),
  photoWords: (spellings: readonly string[]) =>
    wordList({ from: wordListKinds.given, photoWords: spellings.join("|") }),
  /** The plan of the days, for who reviews by the forgetting curve. */
  planDays: to<{ bookId: string }>("/pagesD/ipa_home/words/reviewList"),
  studyReport: to<{ userType: string }>("/pagesA/ipa_home/wordDetail/report"),

  search: to<{ text?: string }>("/pagesAccount/ipa_home/ipaSearch/ipaSearch"),
  word: (spelling: string) => wordDetail({ words: spelling }),
  /** One word after the other, or one that is known by its number. */
  words: wordDetail,

  practice: to<PracticeQuery>("/pagesB/ipa_home/wordsPractice/WordsPractice"),
  /** All exercises for a word, then the next word. */
  integratedPractice: to<PracticeQuery>("/pagesB/ipa_home/wordsPractice/WordsPracticeAll"),
  quickPractice: to<PracticeQuery>("/pagesB/ipa_home/wordsPractice/WordsPracticeNew"),
  practiceReport: to<{ sessionId: string }>("/pagesB/ipa_home/wordsPractice/WordTestReport"),

  sentenceBook: (from: SentenceBookSource, query: { [Key in keyof SentenceBookQuery]?: string | number } = {}) =>
    addressWith("/pagesA/ipa_home/wordDetail/bookSentence", { ...query, from }),
  ownSentenceBooks: to("/pagesC/ipa_home/books/mySenBooks"),
  sentencePractice: to<SentencePracticeQuery>("/pagesB/ipa_home/wordsPractice/WordsPracticeSen"),
  /** The story that uses a unit's words. */
  passage: to<Words & { bookId: string; unitId: string }>("/pagesA/ipa_home/wordDetail/passage"),

  /** `legacy`: the cards themselves, not the books of them. */
  cards: to<{ legacy: string }>("/pagesD/ipa_home/words/card"),
  cardBooks: to("/pagesD/ipa_home/words/cardBooks"),
  cardPractice: to<CardPracticeQuery>("/pagesB/ipa_home/wordsPractice/WordsPracticeCard"),
  /** Against monsters, with her own cards or with the given words. */
  cardBattle: () => battle(),
  wordBattle: (words: Words) => battle({ ...words, fromType: 2 }),

  games: to<GameQuery>("/pagesB/ipa_home/wordsPractice/WordGameMenu"),
  pairGame: to<GameQuery>("/pagesB/ipa_home/wordsPractice/WordPairGame"),
  matchGame: to<GameQuery>("/pagesB/ipa_home/wordsPractice/Xiaoxiaole"),
  stackGame: to<GameQuery>("/pagesB/ipa_home/wordsPractice/Cilegeci"),

  wordPlayer: to<WordPlayerQuery>("/pagesD/ipa_home/words/wordPlayer"),
  sounds: to("/pagesB/ipa_home/accent/britishAccent"),
  letters: to("/pagesC/ipa_home/letterSpeakInfo/LetterSpeakAndWriteInfo"),

  findPicture: to("/pagesD/ipa_home/words/findPicture"),
  scene: to<{ sceneId: string; versionId: string }>("/pagesD/ipa_home/wordsScene/sceneStudy"),
  tutor: to<{ contextKey: string; bookId: string; unitName: string }>("/pagesD/socratic/study"),

  // Films and programmes
  mediaStudy: to<MediaStudyQuery>("/pagesMedia/video/mediaStudy"),
  followPractice: to<MediaPracticeQuery>("/pagesMedia/video/followPractice"),
  listeningPractice: to<MediaPracticeQuery>("/pagesMedia/video/listeningPractice"),

  // What is kept, looked for and gone on with
  mediaSearch: to<{ keyword?: string }>("/pagesMedia/video/search"),
  userLibrary: to("/pagesMedia/video/userLibrary"),
  /** All that she keeps, or those of one film. */
  sentenceFavorites: to<{ videoId: string }>("/pagesMedia/video/sentenceFavorites"),
  favoriteSentencePractice: to<{ mode: string; videoId: string }>("/pagesMedia/video/favoriteSentencePractice"),

  // Articles
  /** What to read in one category. */
  articles: to<{ categoryUid: string; name: string }>("/pagesReading/video/readingCategory"),
  article: to<ArticleQuery>("/pagesReading/video/readingDetail"),
  articleText: to<ArticleQuery>("/pagesReading/video/readingReader"),
  articleQuestions: to<ArticleQuery>("/pagesReading/video/readingQuestions"),
  articleGaps: to<ArticleQuery>("/pagesReading/video/readingCloze"),
  articleReport: to<ArticleQuery>("/pagesReading/video/readingReport"),
  articleWords: (articleUid: string, bodyVersion: number) =>
    wordList({ readingArticleUid: articleUid, readingBodyVersion: bodyVersion }),
  readingRange: to("/pagesReading/video/readingLexile"),

  // Graded books
  chapterBook: to<ChapterQuery>("/pagesReading/chapters/book"),
  chapterReader: to<ChapterQuery>("/pagesReading/chapters/reader"),

  // Stories with something to find out
  themeSeries: to<{ seriesUid: string }>("/pagesDetective/video/themeSeries"),
  themeCase: to<{ caseUid: string }>("/pagesDetective/video/themeCase"),
  themeReader: to<ThemeReaderQuery>("/pagesDetective/video/themeReader"),
  themeClues: to<{ caseUid: string }>("/pagesDetective/video/themeClues"),
  themeDeduction: to<{ caseUid: string }>("/pagesDetective/video/themeDeduction"),
  themeReport: to<{ caseUid: string; attemptUid: string; gameplayType?: string }>("/pagesDetective/video/themeReport"),

  // People
  groups: to("/pagesAccount/ipa_home/group/groupStudy"),
  group: to<{ groupId: string }>("/pagesAccount/ipa_home/group/groupDetail"),
  wishPool: to("/pagesAccount/mine/wishPool"),
  referrals: to("/pagesAccount/mine/proxy"),
  /** What an invitation opens. */
  invitation: to<{ inviteCode: string }>("/pagesAccount/index/index"),
};

/** The tab that a page is reached from: films, texts and stories lie under Tavvo. */
export const tabOf = (url: string) => (/^\/pages(Media|Reading|Detective)\//.test(url) ? links.media() : links.home());
