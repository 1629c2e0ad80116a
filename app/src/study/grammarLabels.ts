/** Keeps an empty label as wide as a digit. */
const blank = "\u2007";

/** The dictionary's abbreviations, with their dot. */
export const PART_OF_SPEECH_NAMES: Readonly<Record<string, string>> = {
  "n.": "名词",
  "v.": "动词",
  "adj.": "形容词",
  "abbr.": "缩略词",
  "vt.": "及物动词",
  "auxv.": "助动词",
  "phrase.": "短语",
  "vi.": "不及物动词",
  "adv.": "副词",
  "pron.": "代词",
  "prep.": "介词",
  "conj.": "连词",
  "int.": "感叹词",
  "interj.": "感叹词",
  "art.": "冠词",
  "num.": "数词",
  "aux.": "助动词",
  "det.": "限定词",
  "modal.": "情态动词",
  "part.": "小品词",
  "to.": "不定式符号",
  "ger.": "动名词",
  "inf.": "不定式",
  "p.": "过去分词",
  "pres.": "现在分词",
  "pl.": "复数",
  "poss.": "所有格",
  "rel.": "关系代词",
  "dem.": "指示代词",
  "indef.": "不定代词",
  "reflex.": "反身代词",
  "recip.": "相互代词",
  "sentence.": "句子",
  "prefix.": "前缀",
  "pref.": "前缀",
  "contr.": "缩写形式",
};

/** The tags of a sentence analysis. */
const POS_TAG_NAMES: Readonly<Record<string, string>> = {
  ADJ: "形容词",
  ADP: "介词",
  ADV: "副词",
  AUX: "助动词",
  CONJ: "连词",
  CCONJ: "连词",
  DET: "限定词",
  INTJ: "感叹词",
  NOUN: "名词",
  NUM: "数词",
  PART: "小品词",
  PRON: "代词",
  PROPN: "专有名词",
  PUNCT: "",
  SCONJ: "连词",
  SYM: "符号",
  VERB: "动词",
  X: "其他",
  SPACE: "",
};

/** What a word does in its sentence, with the relations that mean it. */
const relationsByRole: readonly [role: string, relations: string][] = [
  ["谓语", "root oprd"],
  ["主语", "nsubj nsubjpass csubj csubjpass"],
  ["宾语", "obj iobj pobj dative"],
  ["直接宾语", "dobj"],
  ["从句", "ccomp advcl acl:relcl"],
  ["补语", "xcomp acomp pcomp"],
  ["限定词", "det det:predet"],
  ["修饰语", "amod nmod acl advmod nummod nmod:npmod nmod:tmod obl:npmod obl:tmod npadvmod quantmod meta"],
  ["同位语", "appos"],
  ["复合词", "compound"],
  ["并列", "conj"],
  ["连接词", "cc"],
  ["连词", "mark"],
  ["格标记", "case"],
  ["依存", "dep"],
  ["助动词", "aux auxpass"],
  ["系动词", "cop"],
  ["否定词", "neg"],
  ["语气词", "expl"],
  ["插入语", "parataxis"],
  ["称呼", "vocative"],
  ["称呼语", "voc"],
  ["标记", "discourse"],
  ["脱离", "dislocated"],
  ["列表", "list"],
  ["重说", "reparandum"],
  ["表语", "attr"],
  ["施事", "agent"],
  ["所有格", "nmod:poss poss"],
  ["介宾", "obl"],
  ["介词", "prep"],
  ["动词", "relcl"],
  ["小品词", "prt"],
  ["感叹词", "intj"],
];
const DEPENDENCY_ROLE_NAMES: Readonly<Record<string, string>> = Object.fromEntries(
  relationsByRole.flatMap(([role, relations]) => relations.split(" ").map((relation) => [relation, role])),
);

export const getPartOfSpeechName = (abbreviation: string) => PART_OF_SPEECH_NAMES[abbreviation] ?? "";
/** "Is" helps no other verb in "He is a horse". */
export const getPosTagName = (tag: string, relation = "") =>
  POS_TAG_NAMES[tag === "AUX" && relation && !relation.startsWith("aux") ? "VERB" : tag] || blank;
export const getDependencyRoleName = (relation: string) => DEPENDENCY_ROLE_NAMES[relation.toLowerCase()] ?? blank;
