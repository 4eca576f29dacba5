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
    AppLogger.warning("[Energy/Reset] The stored profile is damaged, so a new one replaces it", error);
    return undefined;
  }
}

/** Writes the date last. If the app is killed before, the pools refill once more instead of staying empty. */
function save(store: PreferenceStore, profile: EnergyProfile | undefined) {
  if (!profile) return;
  store.set(profileKey, energyProfileToJson(profile));
  store.set(dateKey, profile.lastResetDate);
}

/** The last stored profile, maybe from an earlier day. `undefined` for new learners. */
export const storedProfile = storedSetting<EnergyProfile | undefined>({ read: load, write: save });
