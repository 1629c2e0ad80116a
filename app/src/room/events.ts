import type { CareGains, PetGrowth } from "@velmo/protocol";
import { createEvents } from "../platform/events";
import type { RoomNews } from "./view";

/** What he gained by something. `firstOutfit`: because he wears it for the first time. */
export type Gains = CareGains & { firstOutfit?: true };

/** What one part of the room's page tells all others. */
export type RoomEvents = {
  /** The server's record has been replaced. */
  "zolu-wallet": void;
  /** It couldn't be had, or was refused. */
  "zolu-wallet-error": void;
  /** The shop's goods are being fetched, are there, or failed. */
  "zolu-catalog": void;
  /** He has grown. Carries how he was before. */
  "zolu-growth": { previous: PetGrowth | undefined };
  /** His meters have changed, by these gains if there are any. */
  "zolu-care": Gains | undefined;
  /** New things or tunes have come from the content host. */
  "zolu-content": void;
  /** Something else fills a place of the room, or of himself. */
  "zolu-layout": void;
  "zolu-medals-refresh": void;
  "zolu-track-loader": void;
  /** The picture tells of a tap, of something to hear, or of what he begins. */
  "zolu-picture": RoomNews;
  /** The first picture stands, or there will be none in three dimensions. */
  "zolu-room-ready": void;
  /** The film of the first visit is over. */
  "zolu-room-enter": void;
  "zolu-welcome-open": void;
  /** The shop was opened or left. */
  "zolu-shop-route": void;
  "zolu-race-route": void;
  /** The back key, while she races. */
  "zolu-race-back": void;
  /** Coins don't reach. Carries the price, where there is one. */
  "zolu-coin-prompt": number | undefined;
  "zolu-room-hint": string;
};

export const roomEvents = createEvents<RoomEvents>();
