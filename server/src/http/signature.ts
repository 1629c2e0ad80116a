import { createHash } from "node:crypto";
import type { IncomingHttpHeaders } from "node:http";

/**
 * Whether the body arrived as the app wrote it. The salt lies in the app for everybody to read, so this tells
 * a damaged request from a whole one and nothing about who sent it; a request without a signature passes.
 */
export function isWellSigned(headers: IncomingHttpHeaders, body: string, salt: string) {
  const { sign, timestamp = "", appid = "", bid = "", uid = "" } = headers;
  if (sign === undefined) return true;
  const digest = createHash("md5").update([salt, body, timestamp, appid, bid, uid].join("")).digest("hex");
  return sign === digest.slice(8, 24);
}
