/** Loads the dialogs. Home prefetches them, so that they open at once. */
export async function shortageDialogs() {
  const [energy, gems, quota] = await Promise.all([
    import("./EnergyShortageDialog"),
    import("./GemShortageDialog"),
    import("./DailyQuotaDialog"),
  ]);
  return { ...energy, ...gems, ...quota };
}
