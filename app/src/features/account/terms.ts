/*
 * Opens the user agreement or the privacy terms as a titled document on the page stack.
 */
import { links } from "../../core/links";
import { navigateTo } from "../../platform/pages/stack";

const terms = {
  agreement: { address: "/terms/agreement.html", title: "用户协议" },
  privacy: { address: "/terms/privacy.html", title: "隐私协议" },
};

export function openTerms(which: keyof typeof terms) {
  const { address, title } = terms[which];
  return navigateTo(links.document({ url: address, title }));
}
