declare const __APP_VERSION__: string;
declare const __APP_BUILD__: number;

/** The version in package.json. */
export const appVersion = __APP_VERSION__;

/** Increases with each build. */
export const appBuild = __APP_BUILD__;
