import { petVisitAddress } from "@velmo/protocol";
import { createPinia } from "pinia";
import { createApp } from "vue";
import App from "./App.vue";
import { startAnalytics } from "./core/analytics";
import { startKeptCalls } from "./core/calls/keptCall";
import { hearTheRest, noteMistake } from "./core/mistakes";
import { startScoreSubmitQueue } from "./core/scoreSubmitQueue";
import { applyChineseDisplayScript, chineseText, installChineseDisplayScript } from "./core/displayScript";
import { forgetWithLogin } from "./core/keptReplies";
import { links, tabOf } from "./core/links";
import { enterByPass, newPass } from "./core/pass";
import { hasToken } from "./core/session";
import { pageWays } from "./core/signedIn";
import { hearMistake, hearRoom, reportFailure } from "./core/showMessageToast";
import { startTheme } from "./core/theme";
import { startVictories } from "./core/victories";
import { setWays } from "./core/ways";
import { showToast } from "./platform/dialogs";
import { fetchAhead } from "./platform/fetchAhead";
import { whenOnline } from "./platform/network";
import { preparePage, startPages } from "./platform/pages/stack";
import { setTextConversion } from "./platform/script";
import { setPass } from "./platform/secureAddress";
import { routes } from "./routes";
import { addAppDrawings } from "./ui/drawings";
import "./ui/tokens.css";
import "./ui/kit.css";

// The youngest thing that they lack: iOS 16 and 17, Chrome before 126.
if (!("parse" in URL)) (await import("./platform/olderBrowsers").catch(noteMistake))?.fillGaps();

addAppDrawings();
const app = createApp(App).use(createPinia());
app.config.errorHandler = reportFailure;
setWays({ ...pageWays, hearMistake });
hearTheRest(reportFailure);
hearRoom();
installChineseDisplayScript(app);
setTextConversion(chineseText);
startTheme();
startScoreSubmitQueue();
startVictories();
startKeptCalls();
setPass(newPass);
const isAnother = /[?&]pass=/.test(location.search) && (await enterByPass().catch(() => false)); // else she signs in as usual
const home = links.home();
// Nobody should see the page change its characters.
await Promise.all([
  applyChineseDisplayScript().catch(reportFailure),
  startPages(routes, home, reportFailure, hasToken() ? home : links.login(), tabOf).catch(reportFailure),
]);
// Android's keyboards compose English words, too, and v-model waits for the blank behind them: a search shouldn't.
if (/Android/.test(navigator.userAgent))
  addEventListener(
    "input",
    ({ target }) => {
      if (target instanceof HTMLInputElement && target.type === "search") Object.assign(target, { composing: false });
    },
    true,
  );
app.mount("#app");
if (isAnother) showToast("已换成你刚才登录的账号"); // a sister was signed in here
// A cover that didn't come leaves its ground free, without the browser's sign for a torn picture.
for (const [event, visibility] of [
  ["error", "hidden"],
  ["load", ""],
] as const)
  document.addEventListener(
    event,
    ({ target }) => {
      if (target instanceof HTMLImageElement && !target.alt) target.style.visibility = visibility;
    },
    true,
  );
// English is printed on nearly every page: once its first word comes its letters are there, and nothing moves.
for (const weight of [400, 700]) document.fonts.load(`${weight} 1em "Source Serif 4"`).catch(() => undefined);
startAnalytics();
if (hasToken()) fetchAhead(petVisitAddress);
forgetWithLogin();
// The rest of the app comes when nobody waits for anything.
setTimeout(async () => {
  await whenOnline();
  const offline = await import("./platform/offline").catch(noteMistake);
  if (!offline) return;
  const { keepApp, lookForNewer } = offline;
  setWays({ lookForNewer });
  await keepApp();
  await preparePage(links.pet());
}, 3000);
