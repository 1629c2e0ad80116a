import type { TSchema } from "typebox";
import { Value } from "typebox/value";

type Form = TSchema & { properties?: Record<string, TSchema> };

/**
 * What a body means that its schema refuses: pages pass on what stood in their address, so a number may come as text,
 * and what they don't know as null or "". Undefined when it doesn't fit that way either.
 */
export function asMeant(schema: TSchema, body: unknown) {
  if (typeof body !== "object" || !body || Array.isArray(body)) return undefined;
  const { anyOf = [schema] } = schema as { anyOf?: Form[] };
  for (const form of anyOf as Form[]) {
    const isTold = ([name, value]: [string, unknown]) =>
      (value !== null && value !== "") || Value.Check(form.properties?.[name] ?? {}, value);
    const meant = Value.Convert(form, Object.fromEntries(Object.entries(body).filter(isTold)));
    if (Value.Check(form, meant)) return meant;
  }
  return undefined;
}
