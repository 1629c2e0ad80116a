/** "stop" is also "stops", "stopped" and "stopping"; "went" is beyond a rule, and stays unmarked. */
export function formsOf(word: string) {
  const stem = /[^aeiou]y$/.test(word) ? `${word.slice(0, -1)}i` : word;
  const doubled = /^[^aeiou]*[aeiou][bdgklmnprt]$/.test(word) ? word + word.at(-1) : "";
  const endings = /e$/.test(word)
    ? [`${word}s`, `${word}d`, `${word.slice(0, -1)}ing`]
    : [`${stem}${/(?:[sxz]|[cs]h|i)$/.test(stem) ? "es" : "s"}`, `${doubled || stem}ed`, `${doubled || word}ing`];
  return [word, ...endings];
}
