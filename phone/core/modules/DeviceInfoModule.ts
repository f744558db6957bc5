import type {
  DeviceInfoConstants,
  DeviceInfoModuleSpec,
} from "../../../src/foundation/native/DeviceInfoModule";
import type { Phone } from "../Phone";

const TOTAL_MEMORY_BYTES = 8 * 1024 ** 3;
const ANDROID_VERSIONS: Record<number, string> = {
  31: "12",
  32: "12",
  33: "13",
  34: "14",
  35: "15",
  36: "16",
};

export const getAndroidVersion = (apiLevel: number): string =>
  ANDROID_VERSIONS[apiLevel] ?? String(apiLevel - 20);

export class DeviceInfoModule implements DeviceInfoModuleSpec {
  constructor(private readonly phone: Phone) {}

  getConstants(): DeviceInfoConstants {
    const { apiLevel, brand, model } = this.phone.settings.current;
    return {
      brand,
      model,
      systemName: "Android",
      systemVersion: getAndroidVersion(apiLevel),
      totalMemory: TOTAL_MEMORY_BYTES,
      startupTime: this.phone.clock.now(),
      appVersion: BUILD_VALUES.APP_VERSION || "0.1.0",
      buildNumber: "1",
    };
  }

  async getDeviceId() {
    return this.phone.backend.deviceId;
  }

  async getDeviceInfo() {
    const locale = new Intl.Locale(this.phone.settings.current.locales[0] ?? "en-US");
    const data = {
      architecture: this.phone.backend.architecture,
      processorCount: this.phone.backend.processorCount,
      preferredLanguage: locale.toString(),
      regionCode: locale.maximize().region ?? "",
    };
    return { code: 0, message: "", data };
  }

  async getMemory() {
    return { used: Math.round(TOTAL_MEMORY_BYTES * 0.4), total: TOTAL_MEMORY_BYTES };
  }
}
