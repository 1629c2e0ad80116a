import type { FastifyInstance, FastifyRequest } from "fastify";
import { renderSVG } from "uqr";
import { shownCodes } from "../areas/accounts/shownCodes.ts";
import { asRead } from "../http/plainPages.ts";
import type { Settings } from "../settings.ts";
import type { SecureServer } from "./secure.ts";

const steps = (...texts: string[]) => `<ol>${texts.map((text) => `<li>${text}</li>`).join("")}</ol>`;

/** What a phone shows the first time, and what to tap. */
const warnings = {
  安卓手机: steps("点“<b>高级</b>”", "点“<b>继续前往</b>”"),
  iPhone: steps("点“<b>显示详细信息</b>”", "点“<b>访问此网站</b>”，再点一次“<b>访问网站</b>”"),
};
const installs = {
  安卓手机: steps(
    `<a href="/authority.crt" download="velmo.crt">下载证书</a>`,
    "打开手机的“设置”，搜索“<b>CA 证书</b>”，点“仍然安装”，选择刚下载的 velmo.crt",
    "用 Chrome 重新打开应用，在右上角菜单里点“<b>添加到主屏幕</b>”",
  ),
  iPhone: steps(
    `用 Safari <a href="/authority.crt">下载证书</a>，点“<b>允许</b>”`,
    "打开“设置”，点“<b>已下载描述文件</b>”，再点“安装”",
    "在“设置 › 通用 › 关于本机 › <b>证书信任设置</b>”里打开 Velmo",
    "用 Safari 重新打开应用，点分享按钮，选“<b>添加到主屏幕</b>”",
  ),
};
const homeScreen = {
  安卓手机: steps("用 Chrome 打开应用，在右上角菜单里点“<b>添加到主屏幕</b>”"),
  iPhone: steps("用 Safari 打开应用，点分享按钮，选“<b>添加到主屏幕</b>”"),
};

/** A phone sees its own steps; a screen before the class those of both. */
function forPhone(agent: string, ways: Record<"安卓手机" | "iPhone", string>) {
  if (/Android/.test(agent)) return ways.安卓手机;
  if (/iPhone|iPad/.test(agent)) return ways.iPhone;
  return `<div class="both">${Object.entries(ways)
    .map(([phone, way]) => `<div><h3>${phone}</h3>${way}</div>`)
    .join("")}</div>`;
}

const style = `
  :root { color-scheme: light dark; --ink: #753119; --text: #6b4a3a; --paper: #fef9f2; --card: #fff; --line: #f1e4d5; --yellow: #ffd43c; }
  @media (prefers-color-scheme: dark) { :root { --ink: #f6e7da; --text: #cbb8aa; --paper: #14110f; --card: #24201d; --line: #3b342f; } }
  * { box-sizing: border-box; }
  body { max-width: 720px; margin: 0 auto; padding: 16px 16px 48px; font: 1rem/1.7 system-ui, sans-serif; color: var(--text); background: var(--paper); }
  h1, h2, h3, b, .address { color: var(--ink); }
  h1 { display: flex; align-items: center; gap: 12px; font-size: 1.5rem; line-height: 1.3; }
  h1 img { width: 56px; height: 56px; }
  h2 { margin: 0 0 4px; font-size: 1.125rem; }
  h3 { margin: 8px 0 0; font-size: 1rem; }
  section { margin-top: 16px; padding: 16px; border: 1px solid var(--line); border-radius: 20px; background: var(--card); }
  p { margin: 0; }
  ol { margin: 4px 0 0; padding-left: 1.5em; }
  li { padding: 4px 0; }
  a { color: inherit; font-weight: 700; }
  .code { text-align: center; }
  .code svg { display: block; width: min(100%, 320px); margin: 0 auto 8px; border-radius: 12px; }
  .address { font-size: 1.25rem; font-weight: 700; overflow-wrap: anywhere; }
  .go { display: block; margin-top: 12px; padding: 12px; border-radius: 16px; text-align: center; text-decoration: none; color: #753119; background: var(--yellow); }
  body:has(iframe) { max-width: 1100px; }
  .first { display: grid; grid-template-columns: repeat(auto-fit, minmax(300px, 1fr)); gap: 0 16px; }
  iframe { width: 100%; height: 344px; border: 0; }
  .codes { display: grid; grid-template-columns: repeat(auto-fill, minmax(180px, 1fr)); gap: 12px; max-width: none; padding: 8px 0; background: var(--card); }
  .login { display: flex; align-items: baseline; justify-content: space-between; padding: 8px 16px; border-radius: 16px; background: var(--paper); font-size: 1.125rem; }
  .login b { font-size: 2rem; letter-spacing: 0.1em; font-variant-numeric: tabular-nums; }
  .back { margin-top: 16px; text-align: center; }
  .none { grid-column: 1 / -1; padding: 24px 0; text-align: center; }
  .both { display: grid; grid-template-columns: repeat(auto-fit, minmax(260px, 1fr)); gap: 0 24px; }
`;

const page = (title: string, body: string, head = "") =>
  `<!doctype html><html lang="zh-CN"><head><meta charset="utf-8" /><meta name="viewport" content="width=device-width, initial-scale=1" />${head}<title>${title}</title><style>${style}</style></head><body>${body}</body></html>`;
const headers = {
  "content-type": "text/html; charset=utf-8",
  "cache-control": "no-cache",
  "content-security-policy":
    "default-src 'none'; style-src 'unsafe-inline'; img-src 'self'; frame-src 'self'; frame-ancestors 'self'",
};

/** Whoever sits before this very computer, where nothing stands between: a proxy would make the whole world look like her. */
function isHere({ ip, hostname, headers: told }: FastifyRequest, { proxies, loginCodes }: Settings) {
  const isPassedOn = proxies > 0 || ["x-forwarded-for", "forwarded", "via", "x-real-ip"].some((name) => name in told);
  const isOwn = /^(::1|(::ffff:)?127\..*)$/.test(ip) && /^(localhost|127\.0\.0\.1|\[::1\])$/.test(hostname);
  return isOwn && !isPassedOn && !loginCodes.service;
}

/** Asked for again and again, so that a class sees its codes come. */
const codesPage = () =>
  page(
    "验证码",
    shownCodes()
      .map(({ mobile, code }) => `<p class="login"><span>…${mobile.slice(-4)}</span><b>${code}</b></p>`)
      .join("") || `<p class="none">在手机上点“获取验证码”，这里就会出现</p>`,
    '<meta http-equiv="refresh" content="2" />',
  ).replace("<body>", '<body class="codes">');

/** How to open the app on a phone, and how to keep it there: for the phone itself, and for a screen before the class. */
export function servePhonePage(http: FastifyInstance, secure: () => SecureServer | undefined, settings?: Settings) {
  http.get("/phone/codes", async (request, reply) => {
    if (!settings || !isHere(request, settings)) return reply.callNotFound();
    return reply.headers(headers).send(await asRead(request, codesPage()));
  });
  http.get<{ Querystring: { pass?: unknown } }>("/phone", async (request, reply) => {
    const agent = request.headers["user-agent"] ?? "";
    const isPhone = /Android|iPhone|iPad/.test(agent);
    const { authority, addresses = () => [] } = secure() ?? {};
    // Whoever has come by a secure address may keep it.
    const own =
      request.protocol === "https" &&
      /^(?!localhost|127\.)[\w.:[\]-]+$/.test(request.host) &&
      `https://${request.host}`;
    const address = own || addresses()[0];
    // Who is signed in at this address comes to the other one signed in.
    const [pass] = /^[\w-]{10,100}$/.exec(String(request.query.pass)) ?? [];
    // Whoever brings a pass holds the device that it is for: tablets call themselves computers.
    const way =
      address && request.protocol !== "https" && (isPhone || pass)
        ? `<a class="go" href="${address}${pass ? `/?pass=${pass}` : ""}">打开安全地址</a>`
        : "";
    const parts = [
      '<div class="first">',
      address &&
        !isPhone &&
        `<section class="code">${renderSVG(address, { border: 2 })}<p>连上同一个网络，用手机扫一扫</p><p class="address">${address}</p></section>`,
      settings &&
        isHere(request, settings) &&
        `<section><h2>登录验证码</h2><p>手机号的后四位，和它的验证码：</p><iframe src="/phone/codes" title="登录验证码"></iframe></section>`,
      "</div>",
      authority &&
        `<section><h2>手机第一次会提醒</h2><p>应用就在你们自己的电脑上，手机还不认识它。点过一次，就能录音、拍照和复制。</p>${forPhone(agent, warnings)}${way}</section>`,
      !authority && way && `<section>${way}</section>`,
      address &&
        `<section><h2>放到主屏幕，没有网络也能打开</h2>${
          authority ? "<p>手机要先信任这台电脑。证书只对家里、学校这样的局域网有效。</p>" : ""
        }${forPhone(agent, authority ? installs : homeScreen)}</section>`,
      !address && "<section><p>这台服务器还没有手机能用的安全地址。</p></section>",
    ];
    const name = "在手机上用Velmo单词";
    const body = `<h1><img src="/icons/192.png" alt="" />${name}</h1>${parts.filter(Boolean).join("")}<p class="back"><a href="/">回到应用</a></p>`;
    return reply.headers(headers).send(await asRead(request, page(name, body)));
  });
  http.get("/authority.crt", (_request, reply) => {
    const certificate = secure()?.authority;
    if (!certificate) return reply.callNotFound();
    return reply.type("application/x-x509-ca-cert").send(certificate);
  });
}
