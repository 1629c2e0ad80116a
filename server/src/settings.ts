/** Every setting with its default, read from the environment once. */
export function readSettings(env: NodeJS.ProcessEnv = process.env) {
  return {
    port: Number(env.PORT ?? 8080),
    host: env.HOST ?? "0.0.0.0",
    /** Any PostgreSQL; without one the server runs its own in `dataDir`. */
    databaseUrl: env.DATABASE_URL,
    dataDir: env.DATA_DIR ?? "data",
    clockFile: env.CLOCK_FILE,
  };
}
export type Settings = ReturnType<typeof readSettings>;
