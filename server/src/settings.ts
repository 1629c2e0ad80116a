/** Every setting with its default, read from the environment once. */
export function readSettings(env: NodeJS.ProcessEnv = process.env) {
  const number = (name: string, otherwise: number) => {
    const value = Number(env[name] || otherwise);
    if (!Number.isFinite(value) || value < 0) throw new Error(`${name} must be a number, not "${env[name]}"`);
    return value;
  };
  return {
    port: number("PORT", 8080),
    host: env.HOST ?? "0.0.0.0",
    /** Any PostgreSQL; without one the server runs its own in `dataDir`. */
    databaseUrl: env.DATABASE_URL,
    dataDir: env.DATA_DIR ?? "data",
    clockFile: env.CLOCK_FILE,
    loginCodes: {
      minutes: number("LOGIN_CODE_MINUTES", 5),
      tries: number("LOGIN_CODE_TRIES", 5),
      secondsBetween: number("LOGIN_CODE_SECONDS_BETWEEN", 60),
      perNumberADay: number("LOGIN_CODES_PER_NUMBER", 10),
      perAddressAnHour: number("LOGIN_CODES_PER_ADDRESS", 60),
      /** Gets {mobile, code} by POST and sends the text message. Without one the code is written to the terminal. */
      service: env.TEXT_MESSAGE_URL,
    },
    /** Lets journeys sign in without a code. Never set it where real learners are. */
    testSignIn: env.TEST_SIGN_IN === "1",
  };
}
export type Settings = ReturnType<typeof readSettings>;
