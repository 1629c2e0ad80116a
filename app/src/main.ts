import { createPinia } from "pinia";
import { createApp } from "vue";
import App from "./App.vue";
import { startAnalytics } from "./core/analytics";
import { startAnswerOutbox } from "./core/answerOutbox";
import { applyChineseDisplayScript, chineseText, installChineseDisplayScript } from "./core/displayScript";
import { isSignedIn } from "./core/session";
import { reportFailure } from "./core/showMessageToast";
import { startTheme } from "./core/theme";
import { startPages } from "./platform/pages/stack";
import { setTextConversion } from "./platform/script";
import { routes } from "./routes";
import "./ui/tokens.css";
import "./ui/kit.css";

const app = createApp(App).use(createPinia());
app.config.errorHandler = reportFailure;
installChineseDisplayScript(app);
setTextConversion(chineseText);
startTheme();
startAnswerOutbox();
const home = "/pages/ipa_home/words/wordHome";
// Nobody should see the page change its characters.
await Promise.all([
  applyChineseDisplayScript().catch(reportFailure),
  startPages(routes, home, reportFailure, isSignedIn() ? home : "/pages/login/login").catch(reportFailure),
]);
app.mount("#app");
startAnalytics();
