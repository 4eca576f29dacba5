declare const __APP_VERSION__: string;

/** Of this build, as in package.json. */
export const appVersion = __APP_VERSION__;
