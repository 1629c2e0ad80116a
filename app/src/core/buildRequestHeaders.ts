/*
 * Builds the headers of one request: device identity, time, a signature over both and the body,
 * and the login token if there is one. The device values are read once when the module loads, and
 * only body, token and time differ between calls.
 */
import { md5 } from "@noble/hashes/legacy.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import { DeviceIdentity } from "./deviceIdentity";
import { served } from "./served";

const signingSalt = served("signing-salt", "v3lm0w0rdl3arn5duck");

const hexMd5 = (text: string) => bytesToHex(md5(utf8ToBytes(text)));
const uId = hexMd5(DeviceIdentity.deviceId);
const { appId, build, clientType, deviceType, quvId, quvDeviceSn } = DeviceIdentity;

/** `body` is the exact text that is sent: the signature covers its characters, not its meaning. */
export function buildRequestHeaders(body: string, token: string): Record<string, string> {
  // Taken once, because the header and the signature must carry the same text; a second reading of
  // the clock could differ by a millisecond.
  const timestamp = String(Date.now());
  // The signed parts are joined in a fixed order without separators, and of the 32 hex digits the
  // 16 from index 8 to 23 are sent. An empty token adds no kqkey header.
  return {
    "content-type": "application/json",
    bId: String(build),
    appId,
    cType: clientType,
    uId,
    uType: deviceType,
    quvId: encodeURIComponent(quvId),
    quvDeviceSn: encodeURIComponent(quvDeviceSn),
    sv: "mini",
    timestamp,
    sign: hexMd5(signingSalt + body + timestamp + appId + build + uId).slice(8, 24),
    ...(token && { kqkey: token }),
  };
}
