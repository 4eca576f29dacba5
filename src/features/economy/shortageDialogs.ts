/** Home fetches them when it stands, so that they come at once. */
export async function shortageDialogs() {
  const [energy, gems, quota] = await Promise.all([
    import("./EnergyShortageDialog"),
    import("./GemShortageDialog"),
    import("./DailyQuotaDialog"),
  ]);
  return { ...energy, ...gems, ...quota };
}
