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
declare module "virtual:pet-lines/feed" {
  const lines: Record<import("./view").FoodName, string[]>;
  export default lines;
}
declare module "virtual:pet-lines/play" {
  const lines: Record<string, string[]>;
  export default lines;
}
declare module "virtual:pet-lines/touch" {
  const lines: Record<string, string[]>;
  export default lines;
}
declare module "virtual:pet-lines/objects" {
  const lines: Record<"room" | "egg", string[]>;
  export default lines;
}
declare module "virtual:pet-lines/bedtime" {
  const lines: Record<
    | "lightsOff"
    | "inBed"
    | "asleep"
    | "lightsOn"
    | "climbing"
    | "waking"
    | "upInTheMorning"
    | "upAtNight"
    | "morning"
    | "night"
    | "tooEarly"
    | "busy",
    string[]
  >;
  export default lines;
}
declare module "virtual:pet-lines/yard" {
  type Spoken =
    | Exclude<import("./view").YardThing, "pet">
    | "enter"
    | "home"
    | "pet"
    | "plot"
    | "planted"
    | "slide"
    | "slideGo"
    | "noRod"
    | "equipRod"
    | "fish"
    | "fishGo"
    | "fishBite"
    | "fishCatch"
    | "fishWeak"
    | "fishStrong";
  const lines: Record<Spoken, string[]> & { walkTo: Partial<Record<string, string>> };
  export default lines;
}
declare module "virtual:pet-lines/diary" {
  const lines: Record<"food" | "play", [even: string, odd: string]> &
    Record<"touch" | "outfit" | "furniture" | "purchase" | "box" | "win" | "hatched" | "grown" | "level", string> &
    Record<"moments" | "touches", Partial<Record<string, string>>>;
  export default lines;
}
declare module "virtual:pet-lines/medals" {
  const lines: Partial<Record<string, [name: string, reason: string, reasonToDrink?: string]>>;
  export default lines;
}
declare module "virtual:pet-lines/growth" {
  const lines: Record<"crack" | "hatch" | "grown" | "levelUp", string[]>;
  export default lines;
}
