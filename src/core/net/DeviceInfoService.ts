import type { PreferenceStore } from "../../platform/PreferenceStore";
import { AppLogger } from "../AppLogger";

export interface DeviceDescription {
  /** Random, one for each installation. */
  device_id: string;
  device_name: string;
  os_type: string;
  os_version: string;
}

const fingerprintKey = "app_device_fingerprint_id";

/** The User-Agent Client Hints API, which only some browsers have. */
interface ClientHints {
  getHighEntropyValues(
    names: string[],
  ): Promise<{ model?: string; platform?: string; platformVersion?: string }>;
}

export class DeviceInfoService {
  private description: Promise<DeviceDescription> | undefined;

  constructor(
    private readonly preferences: PreferenceStore,
    private readonly hints = (globalThis.navigator as { userAgentData?: ClientHints } | undefined)
      ?.userAgentData,
  ) {}

  deviceDescription(): Promise<DeviceDescription> {
    this.description ??= this.describe();
    return this.description;
  }

  private async describe(): Promise<DeviceDescription> {
    const device = { device_id: this.readOrCreateId(), device_name: "Unknown Device", os_type: "unknown" };
    try {
      const details = await this.hints?.getHighEntropyValues(["model", "platform", "platformVersion"]);
      if (!details) return { ...device, os_version: "" };
      const platform = details.platform?.trim() ?? "";
      return {
        ...device,
        device_name: details.model?.trim() || platform || device.device_name,
        os_type: platform.toLowerCase() || device.os_type,
        os_version: details.platformVersion?.trim() ?? "",
      };
    } catch (error) {
      AppLogger.warning("获取设备信息异常", error);
      return { ...device, os_version: "" };
    }
  }

  private readOrCreateId(): string {
    const stored = this.preferences.getString(fingerprintKey);
    if (stored) return stored;
    const id = `device_${crypto.randomUUID()}`;
    this.preferences.set(fingerprintKey, id);
    return id;
  }
}
