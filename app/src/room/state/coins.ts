/** As short as a purse has room for: 999, 1.5k, 2.5w. */
export function formatCoins(coins: unknown) {
  if (!Number.isSafeInteger(coins)) return "—";
  const count = coins as number;
  if (count < 1000) return String(count);
  return count < 10_000 ? `${Math.floor(count / 100) / 10}k` : `${Math.floor(count / 1000) / 10}w`;
}
/** 1,280. A slow phone needs a tenth of a second before it can write its first number itself. */
export const allCoins = (coins: number) => String(coins).replace(/\B(?=(\d{3})+$)/g, ",");
