/** A file that belongs to the page itself, as it lies on the server. */
export async function fetchBytes(address: string) {
  const answer = await fetch(address);
  if (!answer.ok) throw new Error(`${address}: answer ${answer.status}`);
  return answer.arrayBuffer();
}
