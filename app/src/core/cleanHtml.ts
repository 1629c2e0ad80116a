const allowed = {
  ALLOWED_TAGS: "a b blockquote br code del div em h1 h2 h3 h4 h5 h6 hr i li mark ol p pre s small span strong sub sup table tbody td th thead tr u ul".split(
    " ",
  ),
  ALLOWED_ATTR: ["class", "lang", "title", "colspan", "rowspan"],
};

/** Marked-up text from outside, with nothing in it but text and its form. For `v-html`; the cleaner comes with the first such text. */
export async function cleanHtml(html: string): Promise<string> {
  const { default: purify } = await import("dompurify");
  return purify.sanitize(html, allowed);
}
