import { type AiServiceSettings, readAiService } from "./aiSettings";
import { listed } from "./listed";
import { readSpeechService, type SpeechServiceSettings } from "./speechSettings";

/** What whoever runs the server can set, each by the variable of the environment that is named beside it. */
export interface Settings {
  /** PORT: where the server listens. */
  readonly port: number;
  /** HOST: the network address it listens on; without it, this machine only. */
  readonly host: string;
  /** DATA_FOLDER: the embedded database, and the secret of the signature. */
  readonly dataFolder: string;
  /** DATABASE_URL: `postgres://…` for a PostgreSQL of your own, `memory` for one that is gone afterwards. */
  readonly databaseUrl: string | undefined;
  /** TRUST_PROXY=1: the server is behind a proxy that names the caller in X-Forwarded-For. */
  readonly trustsProxy: boolean;
  /** ALLOWED_ORIGINS: from where else the app may be served, separated by commas. */
  readonly allowedOrigins: readonly string[];
  /**
   * ACCESS_TOKEN_SECONDS: how long a login holds before the app renews it by itself. So long a phone can still read, and
   * change nothing, after its login was ended elsewhere, such as by another password.
   */
  readonly accessTokenSeconds: number;
  /** PASSWORD_COST: each step doubles the work of checking a password, for us and for whoever steals the list. */
  readonly passwordCost: number;
  /** REGISTRATIONS_AN_HOUR: how many accounts one address may make. A whole school may sit behind one. */
  readonly registrationsAnHour: number;
  /** ENERGY_UNLIMITED=1: study takes no energy. */
  readonly energyUnlimited: boolean;
  /** SPEECH_URL, SPEECH_KEY, SPEECH_MODEL, SPEECH_VOICES: who reads aloud in place of the server's own voices. */
  readonly speechService: SpeechServiceSettings | undefined;
  /** OLDEST_BUILD: apps of an older build have to renew themselves; the app says its number under Me. */
  readonly oldestBuild: number;
  /** PUSH_CONTACT: a mail address, for the push services of the browsers' makers, which send the reminders on. */
  readonly pushContact: string;
  /** PUSH_NEARBY=1: phones may name a push service in the server's own network, also without https. */
  readonly pushesNearby: boolean;
  /** AI_URL, AI_KEY, AI_MODEL: the model that answers, makes cards and gives templates another look. */
  readonly aiService: AiServiceSettings | undefined;
  /** AI_REQUESTS_A_DAY: for all learners together, and never all for one; without it, nobody counts. */
  readonly aiRequestsADay: number;
}

export function readSettings(environment: NodeJS.ProcessEnv = process.env): Settings {
  return {
    port: wholeNumber("PORT", environment.PORT, 4173, [0, 65_535]),
    host: environment.HOST || "localhost",
    dataFolder: environment.DATA_FOLDER || "data",
    databaseUrl: readDatabaseUrl(environment.DATABASE_URL),
    trustsProxy: environment.TRUST_PROXY === "1",
    allowedOrigins: listed(environment.ALLOWED_ORIGINS),
    accessTokenSeconds: wholeNumber(
      "ACCESS_TOKEN_SECONDS",
      environment.ACCESS_TOKEN_SECONDS,
      900,
      [1, 86_400],
    ),
    // 64 MB, and about a tenth of a second. With 20, it is a gigabyte for each login.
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
  // Without the address itself, which holds a password.
  throw new Error(
    "DATABASE_URL must be memory or postgres://NAME:PASSWORD@HOST/DATABASE. In a password, # / @ and % are written as %23 %2F %40 and %25",
  );
}

function wholeNumber(
  name: string,
  text: string | undefined,
  otherwise: number,
  [least, most] = [0, Number.MAX_SAFE_INTEGER],
): number {
  if (!text) return otherwise;
  const number = /^\d+$/.test(text) ? Number(text) : Number.NaN;
  if (number >= least && number <= most) return number;
  const range = most < Number.MAX_SAFE_INTEGER ? ` from ${least} to ${most}` : "";
  throw new Error(`${name} must be a whole number${range}, not "${text}"`);
}
