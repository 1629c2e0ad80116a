/*
 * Checks the setting, search and user stores as a learner meets them: at a first start, after a
 * restart and when another learner signs in. Each `start` fills the browser store, then loads the
 * modules anew, so that they read what a former visit left.
 */
import { createPinia, setActivePinia } from "pinia";
import { expect, test, vi } from "vitest";
import { testBrowser } from "./testBrowser";

/** The app as it starts with what lies in the browser's store. */
async function start(stored: Record<string, unknown> = {}) {
  vi.resetModules();
  const browser = testBrowser(() => null);
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value));
  setActivePinia(createPinia());
  const { useAppSettingStore } = await import("./appSetting");
  const { useSearchStore, useUserStore } = await import("./learnerStores");
  return {
    ...browser,
    setting: useAppSettingStore(),
    search: useSearchStore(),
    user: useUserStore(),
    session: await import("./session"),
  };
}

test("the first start is light even at night; the phone's theme is followed once she asks for it", async () => {
  const { setting } = await start();
  // The argument is the phone's own theme. It has no effect until the mode is "system", yet it is
  // remembered: line by line, "dark" shows only once the mode changes.
  setting.initializeAppearance("dark");
  expect([setting.effectiveTheme, setting.appearanceModeLabel]).toEqual(["light", "浅色模式"]);
  setting.updateAppearanceMode("system");
  expect([setting.effectiveTheme, setting.appearanceModeLabel]).toEqual(["dark", "跟随系统"]);
  setting.initializeAppearance("light");
  expect([setting.appearanceMode, setting.effectiveTheme]).toEqual(["system", "light"]);
});

test("settings outlive a restart, and unreadable ones fall back to their defaults", async () => {
  // Three of these values are unusable and give way to true, 4 and light. The fourth is valid and
  // is kept, which shows as `isWordUS`.
  const first = await start({
    appSetting: { showPic: "no", choiceOptionCount: 9, appearanceMode: "pink", isIpaUK: false },
  });
  expect([
    first.setting.isShowPic,
    first.setting.choiceOptionsCount,
    first.setting.effectiveTheme,
    first.setting.isWordUS,
  ]).toEqual([true, 4, "light", true]);
  first.setting.updateWordUK(true);
  // Given as text, and expected back as the number 3.
  first.setting.updateChoiceOptionCount("3");
  // A plain assignment has to be stored just as the update methods' changes are.
  first.setting.spellingReadChinese = true;

  // Only the settings are carried over, exactly as the first start wrote them.
  const { setting } = await start({ appSetting: JSON.parse(first.stored.get("appSetting")!) });
  expect([setting.isIpaUK, setting.choiceOptionsCount, setting.spellingReadChinese]).toEqual([true, 3, true]);
});

test("each learner has searches of her own, the newest first and each once", async () => {
  const { search, user, session } = await start();
  const tokens = { accessToken: "a", refreshToken: "r" };
  session.saveToken(tokens, "ann");
  // The second "book" moves the word to the front and doesn't add another entry.
  for (const text of ["book", "书", "book"]) search.updateSearch(text);
  expect([user.userId, search.history]).toEqual(["ann", ["book", "书"]]);
  // Nobody signs out in between, so the same store objects must follow the account by themselves.
  session.saveToken(tokens, "ben");
  expect([user.userId, search.hasHistory]).toEqual(["ben", false]);
  // It is ben who signs out, and `clearToken` removes just the private keys of the current
  // account. That is why ann finds her searches again below.
  session.clearToken();
  expect([user.userId, search.history]).toEqual(["", []]);
  session.saveToken(tokens, "ann");
  expect(search.history).toEqual(["book", "书"]);
});
