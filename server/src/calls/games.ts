import { categoriesCalled } from "../areas/games/categories.ts";
import type { Server } from "./ground/server.ts";

export function gameRoutes({ call }: Server) {
  call("/kq/seed/card/list/sys/category/detail/v2", async ({ body }) => ({
    categorys: categoriesCalled(body.categorys.split("&")),
  }));
}
