/** Many fields of a word hold JSON as text. What can't be read is nothing; what is no text is taken as it is. */
export function parseJsonValue(value: unknown): unknown {
  if (typeof value !== "string") return value;
  try {
    return JSON.parse(value);
  } catch {
    return null;
  }
}

export function parseJsonList(value: unknown): unknown[] {
  const list = parseJsonValue(value);
  return Array.isArray(list) ? list.filter((entry) => entry !== null && entry !== undefined) : [];
}
