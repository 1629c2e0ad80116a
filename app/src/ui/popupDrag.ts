/** How tall a sheet may be made, in px, where `room` is what the keyboard leaves free. */
export function dragBounds(room: number, minHeight = 200, maxHeight = 0.8 * room) {
  const max = Math.min(room, Math.max(0, maxHeight));
  return { min: Math.min(max, Math.max(0, minHeight)), max };
}

/** Whether a drag downwards means "away with it": a long one, or a short quick one. */
export const letsGo = (distance: number, ms: number) =>
  distance > 100 || (distance > 30 && distance / Math.max(1, ms) > 0.5);
