import type { LocaleModuleSpec } from "../../../src/foundation/native/LocaleModule";
import type { Phone } from "../Phone";

export class LocaleModule implements LocaleModuleSpec {
  constructor(private readonly phone: Phone) {}

  async getLocales() {
    return this.phone.settings.current.locales.map((languageTag) => ({
      languageTag,
      languageCode: new Intl.Locale(languageTag).language,
    }));
  }
}
