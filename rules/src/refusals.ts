/**
 * Where the app does more with a "no" of the server's than show it, the sentence stands here: the server says it, the
 * app recognises it, and whoever words it anew changes both. `{}` is a number. Phones keep an older app for a while, so
 * what a sentence is about should stay in it.
 */
const sentences = {
  unknownCall: "没有这个功能，请更新应用",
  wrongMethod: "请求方式有误",
  wrongRequest: "请求内容有误",
  codeSent: "验证码已发送，请{}秒后再试",
  accountChanged: "账号已切换，请重新打开小屋",
  coinsMissing: "金币不足，还差 {} 个金币，学一个单词得一个",
  boxLevel: "Zolu达到{}级后可以开盲盒",
  boxesOpened: "今天的 {} 个盒子都拆完啦，盲盒暂未开放，明天再来",
  boxChanged: "价格或概率有更新，请看过再开",
  boxEmpty: "暂时没有可抽取的物品",
  endingSealed: "完成最终任务，就能打开结局",
};
type Name = keyof typeof sentences;

export const refusal = (name: Name, number?: number) => sentences[name].replace("{}", String(number));

/** The number that the server has put into this refusal: nothing when the text is another one, or has none. */
export function numberIn(text: string, name: Name) {
  const [before, after] = sentences[name].split("{}");
  const isIt = after !== undefined && text.startsWith(before!) && text.endsWith(after);
  const number = isIt ? text.slice(before!.length, text.length - after.length) : "";
  return /^\d+$/.test(number) ? Number(number) : undefined;
}

/** Whether the server said one of these. */
export const saysRefusal = (text: string, ...names: Name[]) =>
  names.some((name) => text === sentences[name] || numberIn(text, name) !== undefined);
