import "./update.mjs";

// For operators: moves all data from the embedded database to the one in DATABASE_URL.
await import("../dist-server/moveDatabase.js");
