import type { ProgramDetail, ProgramLine } from "@velmo/protocol";
import { printedWords } from "@velmo/rules";

/** Each line begins with its second and lasts until the next one. */
type Written = {
  id: string;
  /** The recording, its title and what makes one want to hear it. */
  of: string;
  title: [english: string, chinese: string];
  description: string;
  level: string;
  tags: [string, string, string];
  lines: [from: number, english: string, chinese: string][];
  until: number;
  seconds: number;
};

const written: Written[] = [
  {
    id: "video-name",
    of: "howto-02.mp4",
    title: ["How to Remember a Name", "怎样记住别人的名字"],
    description: "刚认识一个人，名字听完一秒就忘？有办法。",
    level: "A2",
    tags: ["技巧", "记忆", "社交"],
    lines: [
      [1, "Nell, help. That woman is coming over.", "内尔，救命，那位女士过来了。"],
      [
        3.9,
        "I've met her three times, and I don't know her name. That's because you never listened to it. You were busy thinking about what to say next. That's true. What do I do now?",
        "我见过她三次，还是不知道她叫什么。那是因为你根本没听。你光顾着想下一句说什么了。还真是。现在怎么办？",
      ],
      [
        16.9,
        "Three things. First, just ask, and really listen. Second, say the name back to her. Third, make a crazy picture in your head.",
        "三件事。第一，直接问，认真听。第二，把名字重复一遍。第三，在脑子里画一幅荒唐的画面。",
      ],
      [28, "Hi! I'm sorry, what's your name again? It's Rose.", "嗨！不好意思，您叫什么来着？我叫罗丝。"],
      [
        33,
        "Rose. Nice to see you again, Rose. I see a big red rose growing out of your hat. In your head, Joe. Not out loud.",
        "罗丝。很高兴又见到你，罗丝。我看到你帽子上长出一朵大红玫瑰。在脑子里想，乔，别说出来。",
      ],
      [
        43,
        "It was lovely to meet you again, John. It's Joe. Oh, I'm so sorry! I've met you three times!",
        "很高兴又见到你，约翰。我叫乔。哦，真对不起！我都见过你三次了！",
      ],
    ],
    until: 53,
    seconds: 54,
  },
  {
    id: "video-wall",
    of: "flat-03.mp4",
    title: ["There's Something in the Wall", "墙里有东西"],
    description: "凌晨三点，咚，咚。声音是从墙里传来的。",
    level: "B1",
    tags: ["合租", "幽默", "夜晚"],
    lines: [
      [
        2,
        "Meg! Are you awake? I am now. Why are you holding a frying pan? There's something in the wall. Listen. It's the pipes. Old houses do that.",
        "梅格！你醒着吗？现在醒了。你拿着平底锅干吗？墙里有东西，你听。是水管，老房子都这样。",
      ],
      [14, 'Pipes don\'t stop when I say "stop".', "我说“停”，水管可不会停。"],
      [
        17,
        "Stop! Okay. That's not the pipes. Maybe it's a ghost. Ask it something.",
        "停！好吧，不是水管。也许是鬼，问它点什么。",
      ],
      [
        27,
        "Knock once for yes. Are you dead? Two knocks. That's a no. Are you hungry? One knock! It's hungry! Why would you ask it that?",
        "是就敲一下。你死了吗？敲了两下，就是没死。你饿吗？一下！它饿了！你问它这个干吗？",
      ],
      [
        39,
        "Oh, thank goodness! My phone is dead, and my door is stuck! But you've just opened it.",
        "哦，谢天谢地！我手机没电，门也卡住了！可你刚刚打开了呀。",
      ],
      [
        49,
        "What? Oh! You have to pull it! How long were you in there? Since Tuesday. Come in. I've already got the frying pan.",
        "什么？哦！原来要往里拉！你在里面困了多久？从星期二开始。进来吧，反正平底锅我都拿着了。",
      ],
    ],
    until: 59,
    seconds: 60,
  },
  {
    id: "audio-taller",
    of: "strange-15.m4a",
    title: ["Taller Before Breakfast", "早饭前更高"],
    description: "想长高吗？去睡觉吧。",
    level: "A1",
    tags: ["身体", "早晨", "科普"],
    lines: [
      [
        2,
        "I've grown! I'm a centimetre taller than last night! You're forty-two, Gus. Look at the mark!",
        "我长高了！比昨晚高了一厘米！你四十二岁了，格斯。你看这条线！",
      ],
      [
        11,
        "It's true, but don't buy new trousers. Why not? Everybody is taller in the morning.",
        "是真的，可别急着买新裤子。为什么？人人都是早上高一点。",
      ],
      [
        19,
        "Everybody? Even you? Even me. There are soft cushions between the bones in your back.",
        "人人？你也是？我也是。你背上的骨头之间有软垫。",
      ],
      [
        28,
        "All day, you stand and sit, and they get flat. At night, you lie down, and they fill up again.",
        "白天你又站又坐，它们就被压扁了。晚上你躺下，它们又鼓起来。",
      ],
      [
        37,
        "So I get shorter all day long? Only by about a centimetre. Then I'm going back to bed.",
        "那我一整天都在变矮？也就一厘米左右。那我回床上去了。",
      ],
      [
        46,
        "You've got an important meeting at nine! Exactly. I want to be tall for it.",
        "你九点有个重要的会！就是，我要高高地去开会。",
      ],
    ],
    until: 53,
    seconds: 54,
  },
  {
    id: "audio-carrot",
    of: "strange-08.m4a",
    title: ["Who Painted the Carrot?", "谁给胡萝卜涂了颜色？"],
    description: "一千年前你要根胡萝卜，会吓一跳。",
    level: "A2",
    tags: ["食物", "历史", "颜色"],
    lines: [
      [
        1,
        "Excuse me, this carrot is ill. It's fine. It's purple. Carrots are orange, Ivy. Ask any rabbit.",
        "不好意思，这根胡萝卜生病了。它没事，它就是紫色的。胡萝卜是橙色的，艾薇，你问问兔子。",
      ],
      [
        10,
        "A thousand years ago, farmers grew purple ones and yellow ones. No orange ones at all?",
        "一千年前，农民种的是紫的和黄的。一根橙色的都没有？",
      ],
      [
        18,
        "Not that we know of. They came later. Then who painted them? Nobody. Farmers kept the seeds of the sweetest ones.",
        "据我们所知没有，橙色的是后来才有的。那是谁涂的颜色？没人涂。农民只留最甜的那些种子。",
      ],
      [
        28,
        "They did that every year, for hundreds of years. So somebody had to taste all the bad ones?",
        "年年这样，做了几百年。所以得有人把难吃的全尝一遍？",
      ],
      [37, "Yes. Say thank you to them. Thank you, carrot people.", "对，跟他们说声谢谢吧。谢谢你们，胡萝卜人。"],
      [
        42,
        "Now try the purple one. Oh. It tastes like a carrot! What did you expect? Grapes, to be honest.",
        "现在尝尝紫色的。哦，是胡萝卜味！不然呢？说实话，我以为是葡萄味。",
      ],
    ],
    until: 52,
    seconds: 52,
  },
];

/** Every fifth word looks like one that a learner has just met, so that she sees what that is for. */
const tokensOf = (english: string) =>
  printedWords(english).map(({ text }, at) => ({
    text,
    word: text,
    lemma: "",
    merge: false,
    pos: "",
    dep: "",
    id: 0,
    ...(at % 5 === 0 && { type: 1 as const }),
  }));

export const DEMO_MEDIA_CATALOGUE = written.map(
  ({ id, of, title, description, level, tags, lines, until, seconds }): ProgramDetail => ({
    video: {
      videoId: id,
      channelId: "",
      channelTitle: "",
      title: title[0],
      titleCn: title[1],
      description,
      level,
      tags,
      coverUrl: `/films/${of.split(".")[0]}.webp`,
      mediaType: id.startsWith("video-") ? "video" : "audio",
      mediaUrl: `/films/${of}`,
      durationSecond: seconds,
      sentenceCount: lines.length,
      updateTime: "",
      progressPercent: 0,
      favoriteFlag: 0,
      positionSecond: 0,
    },
    sentences: lines.map(([start, english, chinese], at): ProgramLine => ({
      english,
      chinese,
      start,
      end: lines[at + 1]?.[0] ?? until,
      tokens: tokensOf(english),
      sentenceIndex: at + 1,
      sentenceMd5: "",
      words: [],
      speaker: "",
      favoriteFlag: 0,
      practiceCount: 0,
      bestScore: 0,
      latestScore: 0,
      scoreInfo: "",
    })),
  }),
);

/** The first one stands in for whatever isn't there. */
export const findDemoMediaItem = (id: string) =>
  structuredClone(DEMO_MEDIA_CATALOGUE.find(({ video }) => video.videoId === id) ?? DEMO_MEDIA_CATALOGUE[0]!);
