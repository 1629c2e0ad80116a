const inAll = ["Ego King🦁", "Mtg King🍭", "Sor King👑", "卡牌王者🤡", "卡牌先锋🎴"];
const inCategory = ["卡牌王者🤡", "卡牌先锋🎴"];

/** What a collector of this rank is called; nothing without a card. */
export const rankTitle = (rank: number, isFiltered: boolean) =>
  rank ? ((isFiltered ? inCategory : inAll)[rank - 1] ?? "拾词者🌟") : "";
