import { readFile } from "node:fs/promises";
import { AxeBuilder } from "@axe-core/playwright";
import { expect as plain, test as base, type Locator, type Page } from "@playwright/test";

/** The text of an element as the eye finds it: without what is told to screen readers alone, see-through or squeezed away. */
function readableText(element: Element) {
  const isSqueezed = (part: Element) => {
    const { width, height } = part.getBoundingClientRect();
    return (width <= 1 || height <= 1) && getComputedStyle(part).overflow !== "visible";
  };
  const texts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  let readable = "";
  while (texts.nextNode()) {
    let part = texts.currentNode.parentElement;
    if (!part!.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    while (part && !isSqueezed(part)) part = part.parentElement;
    if (!part) readable += texts.currentNode.textContent;
  }
  return readable.replace(/\s+/g, " ");
}

/** Playwright's own `toContainText` is content with a text that nobody can see. */
export const expect = plain.extend({
  async toContainText(places: Locator, wanted: string | RegExp | string[], options?: { timeout?: number }) {
    const { isNot } = this;
    try {
      if (Array.isArray(wanted)) await plain(places).toContainText(wanted, options);
      else {
        const read = () => places.evaluate(readableText, undefined, { timeout: 1000 }).catch(() => undefined);
        const shown = plain.poll(read, { timeout: this.timeout, ...options });
        const pattern = typeof wanted === "string" ? wanted.replace(/\s+/g, " ") : wanted;
        if (typeof pattern === "string") await (isNot ? shown.not : shown).toContain(pattern);
        else await (isNot ? shown.not : shown).toMatch(pattern);
      }
      return { pass: !isNot, message: () => "" };
    } catch (error) {
      return { pass: isNot, message: () => (error as Error).message };
    }
  },
});

/** English as it stands on the screen. */
export const printed = (english: string) => english.replaceAll("'", "’");

/** The newest code for a number, read where a developer reads it: in the server's output. */
export async function codeFor(mobile: string) {
  const log = await readFile(new URL("../test-results/server.log", import.meta.url), "utf8");
  return [...log.matchAll(new RegExp(`login code ${mobile} (\\d{4})`, "g"))].at(-1)?.[1] ?? "";
}

/** The film of the first visit lies over Zolu's room, and one journey is enough for it. */
export const filmSeen = "velmo.zoluPet.roomWelcome.seen";

type Login = {
  tokenInfo: { accessToken: string; refreshToken: string };
  userInfo: { userNo: string; userNoA: string; userNoB: string };
};
type SubAccount = "a" | "b";
/** As the server's `makePet` takes it. Level 1 is an egg, 2 a hatchling; `coins` is all that she has afterwards. */
type PetPast = {
  level?: number;
  studiedToday?: boolean;
  coins?: number;
  things?: string[];
  stock?: Record<string, number>;
  trees?: number[];
  roomName?: string;
  care?: Partial<Record<"stamina" | "mood" | "satiety" | "hydration", number>>;
  /** Their numbers. */
  friends?: string[];
};

/** Somebody with a phone in her hand. Each one is new, so no journey meets another's answers. */
export class Learner {
  readonly page: Page;
  readonly mobile: string;
  constructor(page: Page, mobile = `13${String(Math.random()).slice(2, 11)}`) {
    this.page = page;
    this.mobile = mobile;
  }

  /** Signed in without a code, and standing on a page: `await ann.open("/pages/mine/my")`. */
  async open(url: string): Promise<Locator> {
    await this.signIn();
    return this.visit(url);
  }

  /** The same page as whoever is signed in here, or as a visitor. */
  async visit(url: string): Promise<Locator> {
    await this.page.goto("about:blank");
    await this.page.goto(`/#${url}`);
    const screen = this.on(url);
    await expect(screen).toBeVisible();
    return screen;
  }

  /** The screen at an address, once it is in front. */
  on(url: string): Locator {
    return this.page.locator(`[data-page="${url.slice(1).split("?")[0]}"]`);
  }

  /** `subAccounts` are made if the account has none yet. */
  async signIn(subAccounts?: SubAccount[]): Promise<Login> {
    const reply = await this.page.request.post("/test/sign-in", { data: { mobile: this.mobile, subAccounts } });
    const { datas } = (await reply.json()) as { datas: Login };
    await this.store("kToken.token", { ...datas.tokenInfo, userNo: datas.userInfo.userNo });
    await this.store(filmSeen, "seen");
    return datas;
  }

  /** Before she opens the pet's tab: `await ann.hasPet({ level: 5, coins: 300, things: ["roseBeret"] })`. */
  async hasPet(past: PetPast) {
    const reply = await this.page.request.post("/test/pet", { data: { mobile: this.mobile, ...past } });
    plain(reply.ok(), await reply.text()).toBe(true);
  }

  /** Through the login page, with the code that comes to her phone. */
  async logIn() {
    const login = this.on("/pages/login/login");
    await login.getByLabel("手机号").fill(this.mobile);
    await login.getByRole("button", { name: "获取验证码" }).click();
    await expect.poll(() => codeFor(this.mobile)).toMatch(/^\d{4}$/);
    await login.getByLabel("验证码", { exact: true }).fill(await codeFor(this.mobile));
    await login.getByRole("checkbox").click();
    await login.getByRole("button", { name: "登录" }).click();
  }

  /** Lays something into the browser's store before the app starts. */
  async store(key: string, value: unknown) {
    if (!this.page.url().startsWith("http")) await this.page.goto("/terms/privacy.html");
    await this.page.evaluate(([name, text]) => localStorage.setItem(name!, text!), [key, JSON.stringify(value)]);
  }

  async chooseTheme(appearanceMode: "light" | "dark") {
    await this.store("appSetting", { appearanceMode, appearancePreferenceInitialized: true });
  }

  /** Two texts of a toast or dialog may follow each other; this waits for one of them. */
  async hears(text: string | RegExp) {
    await expect(this.page.getByRole("status").filter({ hasText: text })).toBeVisible();
  }

  /** Nothing that keeps somebody out: by day and by night, at normal and at doubled text size. */
  async findsNoBarrier() {
    // What is still fading in has other colours.
    await this.page.emulateMedia({ reducedMotion: "reduce" });
    const isStill = () => document.getAnimations().every((animation) => animation.playState !== "running");
    for (const theme of ["light", "dark"]) {
      for (const size of ["100%", "200%"]) {
        await this.page.evaluate(
          ([name, fontSize]) => {
            for (const element of document.querySelectorAll(".theme-light, .theme-dark")) {
              element.classList.remove("theme-light", "theme-dark");
              element.classList.add(`theme-${name}`);
            }
            document.documentElement.style.fontSize = fontSize!;
          },
          [theme, size],
        );
        const look = async () => {
          await this.page.waitForFunction(isStill);
          // No page holds a stranger's frame, so one look in the page itself does, in half the time.
          const axe = new AxeBuilder({ page: this.page }).setLegacyMode();
          // Of the rules, only these can find something else in another colour or size.
          if (theme !== "light" || size !== "100%")
            axe.withRules(["color-contrast", "link-in-text-block", "scrollable-region-focusable"]);
          const { violations } = await axe.analyze();
          return violations.flatMap(({ id, nodes }) =>
            nodes.map(({ html, failureSummary }) => `${id}: ${html}\n${failureSummary}`),
          );
        };
        // A key that lit up during the look was seen between two colours.
        const found = (await look()).length ? await look() : [];
        expect(found, `${theme}, text at ${size}`).toEqual([]);
      }
    }
  }
}

export const test = base.extend<{ learner: Learner; mistakes: unknown[] }>({
  learner: async ({ page }, use) => {
    await use(new Learner(page));
  },
  /** Our own, of any page: what nobody caught, and what the app tells the server of. None may be left at the end. */
  mistakes: [
    async ({ context }, use) => {
      const mistakes: unknown[] = [];
      context.on("weberror", (failure) => {
        const { name, message, stack } = failure.error();
        // A part of the app may still be on its way when a journey cuts the network.
        if (!message.startsWith("Failed to fetch dynamically imported module")) mistakes.push({ name, message, stack });
      });
      context.on("request", (request) => {
        if (request.url().endsWith("/kq/analytics/mistake")) mistakes.push(request.postDataJSON());
      });
      await use(mistakes);
      plain(mistakes).toEqual([]);
    },
    { auto: true },
  ],
});
