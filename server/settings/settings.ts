import { type AiServiceSettings, readAiService } from "./aiSettings";
import { readSpeechService, type SpeechServiceSettings } from "./speechSettings";
import { splitList } from "./splitList";

/** The operator's settings. Each comment begins with the environment variable. */
export interface Settings {
  /** PORT: where the server listens. */
  readonly port: number;
  /** HOST: the network address to listen on. By default, only this machine can connect. */
  readonly host: string;
  /** DATA_FOLDER: for the embedded database, secrets and cached speech. */
  readonly dataFolder: string;
  /**
   * DATABASE_URL: `postgres://…` for your own PostgreSQL, `memory` for a temporary database. By default, the
   * embedded one in the data folder.
   */
  readonly databaseUrl: string | undefined;
  /** TRUST_PROXY=1: the server is behind a reverse proxy that sends client addresses in X-Forwarded-For. */
  readonly trustsProxy: boolean;
  /** ALLOWED_ORIGINS: other origins from which the app may be served (CORS), separated by commas. */
  readonly allowedOrigins: readonly string[];
  /**
   * ACCESS_TOKEN_SECONDS: how long an access token is valid before the app refreshes it. A phone that was
   * signed out, for example by a new password, can still read for this long, but change nothing.
   */
  readonly accessTokenSeconds: number;
  /** PASSWORD_COST: each step doubles the work of checking a password, also for attackers with the hashes. */
  readonly passwordCost: number;
  /** REGISTRATIONS_AN_HOUR: how many accounts one address can register. A whole school may share one. */
  readonly registrationsAnHour: number;
  /** ENERGY_UNLIMITED=1: studying costs no energy. */
  readonly energyUnlimited: boolean;
  /** SPEECH_URL, SPEECH_KEY, SPEECH_MODEL, SPEECH_VOICES: a speech service instead of the built-in voices. */
  readonly speechService: SpeechServiceSettings | undefined;
  /** OLDEST_BUILD: older builds of the app have to update. README.md tells where the app shows its build. */
  readonly oldestBuild: number;
  /** PUSH_CONTACT: an email address. The push services that deliver reminders can write to it. */
  readonly pushContact: string;
  /** PUSH_NEARBY=1: allows push services in the server's own network, and without https. */
  readonly pushesNearby: boolean;
  /** AI_URL, AI_KEY, AI_MODEL: the model for answers, cards and card designs. */
  readonly aiService: AiServiceSettings | undefined;
  /** AI_REQUESTS_A_DAY: a limit for all learners together, half of it for a single one. By default none. */
  readonly aiRequestsADay: number;
}

export function readSettings(environment: NodeJS.ProcessEnv = process.env): Settings {
  return {
    port: wholeNumber("PORT", environment.PORT, 4173, [0, 65_535]),
    host: environment.HOST || "localhost",
    dataFolder: environment.DATA_FOLDER || "data",
    databaseUrl: readDatabaseUrl(environment.DATABASE_URL),
    trustsProxy: environment.TRUST_PROXY === "1",
    allowedOrigins: splitList(environment.ALLOWED_ORIGINS),
    accessTokenSeconds: wholeNumber(
      "ACCESS_TOKEN_SECONDS",
      environment.ACCESS_TOKEN_SECONDS,
      900,
      [1, 86_400],
    ),
    // The default needs 64 MB and about a tenth of a second per login. With 20, it is a gigabyte.
    passwordCost: wholeNumber("PASSWORD_COST", environment.PASSWORD_COST, 16, [8, 20]),
    registrationsAnHour: wholeNumber("REGISTRATIONS_AN_HOUR", environment.REGISTRATIONS_AN_HOUR, 2000),
    energyUnlimited: environment.ENERGY_UNLIMITED === "1",
    speechService: readSpeechService(environment),
    oldestBuild: wholeNumber("OLDEST_BUILD", environment.OLDEST_BUILD, 0),
    pushContact: `mailto:${environment.PUSH_CONTACT || "operator@example.com"}`,
    pushesNearby: environment.PUSH_NEARBY === "1",
    aiService: readAiService(environment),
    aiRequestsADay: wholeNumber("AI_REQUESTS_A_DAY", environment.AI_REQUESTS_A_DAY, Number.POSITIVE_INFINITY),
  };
}

function readDatabaseUrl(text: string | undefined): string | undefined {
  if (!text) return undefined;
  if (text === "memory" || (/^postgres(ql)?:\/\/./.test(text) && URL.canParse(text))) return text;
  // Does not quote the value, which contains a password.
  throw new Error(
    "DATABASE_URL must be memory or postgres://NAME:PASSWORD@HOST/DATABASE. In a password, # / @ and % are written as %23 %2F %40 and %25",
  );
}

function wholeNumber(
  name: string,
  text: string | undefined,
  defaultValue: number,
  [min, max] = [0, Number.MAX_SAFE_INTEGER],
): number {
  if (!text) return defaultValue;
  const number = /^\d+$/.test(text) ? Number(text) : Number.NaN;
  if (number >= min && number <= max) return number;
  const range = max < Number.MAX_SAFE_INTEGER ? ` from ${min} to ${max}` : "";
  throw new Error(`${name} must be a whole number${range}, not "${text}"`);
}
