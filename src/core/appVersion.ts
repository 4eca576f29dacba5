declare const __APP_VERSION__: string;
declare const __APP_BUILD__: number;

/** Of this build, as in package.json. */
export const appVersion = __APP_VERSION__;

/** Each build has a higher one than those before. */
export const appBuild = __APP_BUILD__;
