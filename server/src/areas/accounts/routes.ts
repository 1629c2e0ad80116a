import { eq } from "drizzle-orm";
import type { Server } from "../../http/server.ts";
import { accounts } from "./tables.ts";

export function accountRoutes({ call }: Server) {
  call("/kq/seed/user/info", async ({ learner, db }) => {
    const [account] = await db.select().from(accounts).where(eq(accounts.id, learner.id));
    return {
      userNo: account!.userNo,
      userNoA: "",
      userNoB: "",
      mobile: account!.mobile ?? "",
      nickname: account!.nickname,
      headPortrait: account!.headPortrait,
    };
  });
}
