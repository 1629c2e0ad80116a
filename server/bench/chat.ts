/**
 * How long Zolu takes to answer, and until he is heard, from the first message after a start on. His answer is there after
 * half a second at most; a sentence that he has never said is heard within 1.2 s on two quiet cores, three within 2.5 s.
 *
 *     taskset -c 0,1 node --import tsx server/bench/chat.ts
 */
import { setTimeout as wait } from "node:timers/promises";
import { callPet, port } from "./callPet.ts";
import { end, newLearners } from "./ownServer.ts";

const messages = [
  "你好呀",
  "你今天开心吗",
  "你喜欢吃什么",
  "今天学校里有点累",
  "dog怎么说",
  "讲个笑话吧",
  "我还有几个单词要学",
  "你会游泳吗",
  "我考试没考好",
  "苹果用英语怎么说",
  "你几岁了",
  "外面下雨了",
  "你的朋友是谁",
  "我想听个故事",
  "What is your favourite colour?",
  "我养了一只猫",
  "你会飞吗",
  "我今天学了十个单词",
  "晚上吃什么好呢",
  "我不喜欢数学",
  "你喜欢下雨天吗",
  "教我一个新单词",
  "river是什么意思",
  "我们出去玩吧",
  "你在干什么",
  "我有点想妈妈",
  "谢谢你",
  "你最喜欢的歌是什么",
  "为什么天是蓝的",
  "我明天要去旅行",
];

type Told = { reply: string; audio?: string; audioAt?: string; quiet?: boolean };
const [learner] = await newLearners("talker", 1);
const ask = async (text: string) => {
  const begin = performance.now();
  const told = (await callPet(learner!.token, "chat", { text, speak: true, history: [], actions: [], formStage: 3 }))
    .datas as Told;
  const readMs = performance.now() - begin;
  const later = told.audioAt && (await fetch(`http://127.0.0.1:${port}${told.audioAt}`));
  const isHeard = Boolean(told.audio) || (later && later.ok && (await later.arrayBuffer()).byteLength > 0);
  return {
    readMs,
    isHeard,
    ms: performance.now() - begin,
    sentences: told.reply.split(/[。！？!?…]+/).filter(Boolean).length,
    ...told,
  };
};

// As her phone does when the room opens; then she has to find the button and to type.
await fetch(`http://127.0.0.1:${port}/kq/seed/user/app/status/v2`, {
  method: "POST",
  headers: { "content-type": "application/json" },
  body: JSON.stringify({ platform: "pet" }),
});
await wait(6000);
const all = [];
for (const text of messages) {
  all.push(await ask(text));
  await wait(500);
}
const [first] = all;
console.log(`the first: ${Math.round(first!.ms)} ms, ${first!.isHeard ? "heard" : "silent"}`);
for (const many of [1, 2, 3, 4]) {
  const these = all.filter(({ sentences, quiet }) => sentences === many && !quiet).toSorted((a, b) => a.ms - b.ms);
  if (!these.length) continue;
  const at = (share: number) => Math.round(these[Math.floor(share * (these.length - 1))]!.ms);
  const silent = these.filter(({ isHeard }) => !isHeard).length;
  const read = Math.round(Math.max(...these.map(({ readMs }) => readMs)));
  console.log(
    `${many} sentences, ${these.length} times: median ${at(0.5)} ms, at most ${at(1)} ms, read after ${read} at most, ${silent} silent`,
  );
}
await end();
process.exit();
