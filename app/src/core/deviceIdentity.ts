import { readStored, writeStored } from "../platform/storage";

/** What the study server learns about the phone: enough to tell devices apart, and no more. */
const BUILD_ID = 194;

function deviceId() {
  const known = readStored<string>("deviceId");
  if (known) return known;
  const made = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) =>
    byte.toString(16).padStart(2, "0"),
  ).join("");
  writeStored("deviceId", made);
  return made;
}

/** The page that the app was started on; "" for a plain start. */
export const launchPath = location.hash.slice(1).split("?")[0]!;

// A partner's learning device starts the app with its own numbers in the address.
const launched = new URLSearchParams(location.search);
if (launched.get("quvDeviceSn")) {
  writeStored("quvDeviceSn", launched.get("quvDeviceSn"));
  writeStored("quvId", launched.get("quvId") ?? "");
}

export const DeviceIdentity = {
  build: BUILD_ID,
  appId: "ruv.urezirevez.udeda",
  deviceId: deviceId(),
  clientType: /Android/.test(navigator.userAgent) ? "android" : "ios",
  deviceType: "web",
  quvDeviceSn: readStored<string>("quvDeviceSn") ?? "",
  quvId: readStored<string>("quvId") ?? "",
} as const;
