/** She has opened it from her phone's home screen, without a browser around it. */
export const isOnHomeScreen = () => matchMedia("(display-mode: standalone)").matches;

/** An app that shows this one inside itself. A browser is none; a shell for such an app puts its own object here. */
export const hostApp: {
  close?: () => void;
  /** Hides the phone's own bars, and lets the picture turn with the phone. */
  fullScreen?: (isOn: boolean) => void;
} = {};
