import type { ManifestOptions } from "vite-plugin-pwa";

/** The web app manifest: how the installed app looks, and which files it can receive (`receivePackages`). */
export const webManifest = {
  name: "Quorvale 青禾卡",
  short_name: "Quorvale",
  description: "Flashcards with spaced repetition · 间隔重复学习卡片",
  start_url: "./",
  scope: "./",
  display: "standalone",
  orientation: "portrait",
  background_color: "#ffffff",
  theme_color: "#6366f1",
  icons: [
    { src: "icon-192.png", sizes: "192x192", type: "image/png" },
    { src: "icon-512.png", sizes: "512x512", type: "image/png" },
    { src: "icon-maskable-512.png", sizes: "512x512", type: "image/png", purpose: "maskable" },
  ],
  // Phones show these before the installation, as an app store does.
  screenshots: [
    { src: "install/home.webp", label: "今天要学什么 · What to study today" },
    {
      src: "install/study.webp",
      label: "翻面，再选记住了没有 · Flip the card, then say if you knew it",
    },
    { src: "install/stats.webp", label: "看见自己的进步 · See your progress" },
  ].map((picture) => ({
    ...picture,
    sizes: "780x1688",
    type: "image/webp",
    form_factor: "narrow" as const,
  })),
  // The installed app opens deck packages in its existing window. On phones, this only works by sharing.
  launch_handler: { client_mode: "focus-existing" },
  file_handlers: [
    { action: "./", accept: { "application/apkg": [".apkg"], "application/x-vpack": [".vpack"] } },
  ],
  share_target: {
    action: "./shared-package",
    method: "POST",
    enctype: "multipart/form-data",
    params: {
      files: [
        {
          name: "package",
          accept: [".apkg", ".vpack", "application/apkg", "application/octet-stream", "application/zip"],
        },
      ],
    },
  },
} satisfies Partial<ManifestOptions>;
