declare module "virtual:pet-things" {
  const things: import("./state/catalogue").WrittenThing[];
  export default things;
}

// What he says, in the parts of content/pet/voice.yaml. Declare here what your panel takes.
declare module "virtual:pet-lines/refusals" {
  const lines: Record<
    | "resting"
    | "restingVisit"
    | "restingYard"
    | "wearFromThree"
    | "feedAfterHatching"
    | "playAfterHatching"
    | "chatAfterHatching"
    | "yardAfterHatching"
    | "friendsAfterHatching"
    | "diaryAfterHatching"
    | "friendStillEgg"
    | "friendLoading"
    | "eggWaits"
    | "growsTomorrow"
    | "laterGame"
    | "laterCoins"
    | "pending"
    | "acting"
    | "growing"
    | "guest"
    | "coinsLoading"
    | "unavailable"
    | "lowStamina"
    | "coins"
    | "priceChanged"
    | "locked"
    | "staminaFull"
    | "confirmFirst"
    | "fishingTired"
    | "busyYard"
    | "visitingYard"
    | "chatClosed",
    string
  >;
  export default lines;
}
declare module "virtual:pet-lines/notices" {
  const lines: Record<
    "starterFirst" | "starter" | "tired" | "tiredAndBored" | "bored" | "thirsty" | "hungry" | "levelCoins",
    string
  >;
  export default lines;
}
