import type { FastifyRequest } from "fastify";

/** For whoever reads traditional characters. The dictionaries are big, and come with the first who does. */
export async function traditional() {
  return (await import("opencc-js/cn2t")).Converter({ from: "cn", to: "tw" });
}

/** What she has chosen in the app, else what her browser asks for. */
function readsTraditional({ headers }: FastifyRequest) {
  const chosen = /(?:^|; )script=(\w+)/.exec(headers.cookie ?? "")?.[1];
  if (chosen) return chosen === "traditional";
  const [chinese = ""] = /zh[\w-]*/i.exec(headers["accept-language"] ?? "") ?? [];
  return /-(?:hant|tw|hk|mo)\b/i.test(chinese) && !/-hans\b/i.test(chinese);
}

/** A page that stands outside the app, in the characters that she reads. */
export async function asRead(request: FastifyRequest, page: string) {
  if (!readsTraditional(request)) return page;
  const convert = await traditional();
  return convert(page).replace('lang="zh-CN"', 'lang="zh-Hant"');
}
