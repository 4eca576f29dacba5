/** The name of the cache for files from the share sheet, and of the URL parameter that announces one. */
export const sharedPackage = "shared-package";
