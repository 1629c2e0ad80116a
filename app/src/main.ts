import { createPinia } from "pinia";
import { createApp } from "vue";
import PageStack from "./platform/pages/PageStack.vue";
import { startPages } from "./platform/pages/stack";
import { routes } from "./routes";
import "./ui/tokens.css";
import "./ui/kit.css";

const app = createApp(PageStack).use(createPinia());
app.config.errorHandler = console.error;
await startPages(routes, "/pages/ipa_home/words/wordHome", console.error);
app.mount("#app");
