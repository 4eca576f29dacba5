import { AppLogger } from "../../core/AppLogger";
import { readJson } from "../../core/state/storedJson";
import { storedSetting } from "../../core/state/storedSetting";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import { type EnergyProfile, energyProfileToJson, parseEnergyProfile } from "./EnergyProfile";

const profileKey = "energy_profile_local_cache";
const dateKey = "energy_profile_reset_date";

function load(store: PreferenceStore): EnergyProfile | undefined {
  const stored = readJson(store, profileKey);
  if (!stored) return undefined;
  try {
    const profile = parseEnergyProfile(stored);
    return { ...profile, lastResetDate: store.getString(dateKey) ?? profile.lastResetDate };
  } catch (error) {
    AppLogger.warning("[Energy/Reset] The stored profile cannot be read; it begins anew", error);
    return undefined;
  }
}

/** The date comes last: cut short before it, the day's pools are filled once more, never left empty. */
function save(store: PreferenceStore, profile: EnergyProfile | undefined) {
  if (!profile) return;
  store.set(profileKey, energyProfileToJson(profile));
  store.set(dateKey, profile.lastResetDate);
}

/** As it was left, maybe on an earlier day. None for somebody new. */
export const storedProfile = storedSetting<EnergyProfile | undefined>({ read: load, write: save });
