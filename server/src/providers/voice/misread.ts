/** Words that the engine gets wrong in every sentence: their printed transcription is spoken instead. */
const misread = new Set(
  (
    "absorb absorbed absorbent abysmal acquisition adjunct advance advanced advancement adversity advertisement Alaska algae algorithm almond " +
    "altruism anecdotal angst apartheid appointee Apr archipelago artisan Asia asterisk asteroid Atlantic Aug auxiliary banal banter biopsy " +
    "blasphemy bridesmaid buffet cardiology cellist charisma charismatic chassis chauffeur Chengdu cheongsam chestnut chlorophyll Chongqing " +
    "chrysanthemum circumstantial circumvent colonialism commando concord congee conifer connoisseur conscientious contemplative convex " +
    "convoluted corral counterfeit coup courgette courier covert crass crimson croissant culinary cupboard Dec decadent diocese disastrous " +
    "disastrously dismantle Disneyland dissolve distribute docile doomsday drastic drastically drowsy Dubai dunno elastic emancipation " +
    "emoticon empire entrepreneur entrepreneurial entrepreneurship equinox Esperanto ethos excerpt exile expo exquisite exquisitely extant " +
    "fantasy fastidious ferment flamboyant forgo franc franchise frantic frantically Fri Frisbee gaseous gastric genus Ghanaian gigantic " +
    "glacier gnu gondola grandeur greasy Guangzhou guru guzheng gymnast gymnastics Hainan handkerchief handsome handsomely hangar hangover " +
    "Hangzhou hexagonal hippopotamus homogeneous hooray humanitarian husband ICT iguana imbed inquisition intercourse interfere interplay " +
    "interrupt interstate Inuit ion Islam Islamic Israel jersey jiao jiaozi kangaroo Kazakhstan kudos lacrosse lantern Laos Laotian laureate " +
    "laurel lesbian Libra lingerie Lisbon litchi logarithm lousy lozenge Macao Malaysia mall Manchester mantle mantra marquis masquerade " +
    "medieval melodrama miscarriage mismatch modernity Mon monastery monastic morale mosaic Ms muesli multiply Nanjing none Nov obese oboe " +
    "Oct octagonal octopus orangutan orchestral outgoing outlying outpatient outreach outsource overalls overboard overkill overland overpass " +
    "overseer overture ow pant panther pantomime pantry pants paranoia parochial partisan passive passively pasta pastel patent patriarch " +
    "patriarchal PE pedagogical pedagogy pedantic persimmon phantom physiotherapy pinyin plastic postgraduate posthumous posthumously posture " +
    "preferable premature premiss prerequisite preside presumption procrastinate procrastination prohibition protagonist pulpit qi Qing qipao " +
    "Quran rabid rant raspberry rationale refinance refugee regulatory rehab rehabilitate rehabilitation reprise requisite rerun reside " +
    "residual residue resilience resilient resistance resistant resurrect resurrection ruse salesperson saleswoman sanction sanctuary Santa " +
    "sarcastic scant scanty schizophrenia scholastic scissors Sept serum Shenzhen Singapore Singaporean sloth snowman somber species stance " +
    "status subdivision subsection supervisory symposium taekwondo tambourine tantrum thermometer Thu Tianjin tiresome trainee transaction " +
    "transatlantic transient transit transition transitional transmission transmit transmitter trousers trustee Tue turquoise ultrasound " +
    "ultraviolet underdog undergrowth underpants underpass underside understatement undertaker underwear upbeat Uruguayan usefully versus VIP " +
    "vlog vlogger WHO wrath Xinjiang yeah yuan zookeeper"
  ).split(" "),
);

/** The listed word that this one is, or is a form of, and the ending that it adds: "husbands", "dissolved", "multiplies". */
export function misreadBase(word: string): { base: string; ending: string } | undefined {
  for (const form of [word, word.toLowerCase()]) {
    if (misread.has(form)) return { base: form, ending: "" };
    const [, stem = "", ending = ""] = /^(.{3,}?)(s|ed|ing)$/.exec(form) ?? [];
    const stems = [
      stem,
      `${stem}e`,
      stem.replace(/(.)\1$/, "$1"),
      stem.replace(/(?<=s|x|z|ch|sh|o)e$/, ""),
      stem.replace(/ie?$/, "y"),
    ];
    // "Thus" is no form of "Thu", nor "Fried" of "Fri".
    const base = stems.find((one) => misread.has(one) && !/^[A-Z][a-z]/.test(one));
    if (base) return { base, ending };
  }
  return undefined;
}

/** The transcription of a form: "ˈhʌzbənd" and "s" are "ˈhʌzbəndz". */
export function withEnding(transcription: string, ending: string) {
  if (ending === "ing") return `${transcription}ɪŋ`;
  if (ending === "ed")
    return transcription + (/[td]$/.test(transcription) ? "ɪd" : /[pkfθsʃ]$/.test(transcription) ? "t" : "d");
  if (ending === "s")
    return transcription + (/[szʃʒ]$/.test(transcription) ? "ɪz" : /[ptkfθ]$/.test(transcription) ? "s" : "z");
  return transcription;
}
