/** Where the service worker leaves what the phone's share sheet gave it, and what it says so with in the address. */
export const sharedPackage = "shared-package";
