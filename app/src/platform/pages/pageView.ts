import {
  defineComponent,
  h,
  markRaw,
  nextTick,
  onActivated,
  onDeactivated,
  onMounted,
  onBeforeUnmount,
  provide,
  shallowRef,
  watch,
  type Component,
} from "vue";
import { viewport } from "../viewport";
import { sightKey } from "../sight";
import { onHide, pageKey } from "./hooks";
import { drawLayers } from "./over";
import { runHook, type Page } from "./stack";

const drawn = new Map<number, Component>();

/** Gives a page its own name for KeepAlive and its hooks, and when it comes back its scroll positions and focus. */
export function viewOf(page: Page) {
  const known = drawn.get(page.key);
  if (known) return known;
  const view = markRaw(
    defineComponent({
      name: page.name,
      setup() {
        provide(pageKey, page);
        provide(sightKey, onHide);
        const root = shallowRef<HTMLElement>();
        const scrolled = new Map<Element, [left: number, top: number]>();
        let focused: HTMLElement | undefined;
        const moving = new Set<HTMLElement>();
        let looking: ReturnType<typeof setTimeout> | undefined;
        /** Not at every step: to ask where something is makes the browser lay out the page at once. */
        const look = () => {
          clearTimeout(looking);
          looking = undefined;
          for (const element of moving)
            if (element.isConnected) scrolled.set(element, [element.scrollLeft, element.scrollTop]);
          moving.clear();
        };
        const remember = ({ type, target }: Event) => {
          if (!(target instanceof HTMLElement) || target === root.value) return;
          if (type !== "scroll") return void (focused = target);
          moving.add(target);
          looking ??= setTimeout(look, 100);
        };
        const used = () => {
          page.usedAt = Date.now();
          look(); // a tap may lead away
          void runHook(page, "input");
        };
        onMounted(() => {
          const listen = { capture: true, passive: true };
          for (const event of ["scroll", "focusin"]) root.value!.addEventListener(event, remember, listen);
          for (const event of ["touchstart", "touchmove", "mousedown", "wheel", "keydown"])
            root.value!.addEventListener(event, used, listen);
        });

        let active = false;
        let shown = false;
        const tell = () => {
          const now = active && document.visibilityState === "visible";
          if (now === shown) return;
          shown = now;
          if (shown) page.shownAt = Date.now();
          void runHook(page, now ? "show" : "hide");
        };
        document.addEventListener("visibilitychange", tell);
        watch([() => viewport.width, () => viewport.height], () => shown && runHook(page, "resize"));
        onActivated(() => {
          for (const [element, [left, top]] of scrolled) element.scrollTo(left, top);
          // Whoever doesn't see the page goes on where she left it, or at its beginning. A field would call the keyboard.
          void nextTick(() => {
            if (!active || document.activeElement !== document.body) return;
            const place = focused?.isConnected && !focused.matches("input, textarea") ? focused : root.value;
            place?.focus({ preventScroll: true });
          });
          active = true;
          tell();
        });
        onDeactivated(() => {
          active = false;
          tell();
        });
        // Before, not after: the page's own listeners go with it.
        onBeforeUnmount(() => {
          document.removeEventListener("visibilitychange", tell);
          active = false;
          tell();
          void runHook(page, "unload");
          drawn.delete(page.key);
        });
        const Layers = () => drawLayers(page);
        return () => h("div", { class: "page", ref: root, tabindex: -1 }, [h(page.file!), h(Layers)]);
      },
    }),
  );
  drawn.set(page.key, view);
  return view;
}
