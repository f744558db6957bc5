import { useEffect, useState } from "react";
import { LocaleModule } from "../foundation/native/LocaleModule";

/**
 * Returns the device's locale for formatting numbers. It may differ from the interface language.
 * Undefined until the locale has been read.
 */
export function useDeviceLocale(): string | undefined {
  const [locale, setLocale] = useState<string>();
  useEffect(() => {
    let isMounted = true;
    LocaleModule.getLocales().then(
      ([preferredLocale]) => isMounted && setLocale(preferredLocale?.languageTag),
      // If the locale can't be read, numbers are formatted in the JavaScript engine's default
      // locale.
      () => {},
    );
    return () => {
      isMounted = false;
    };
  }, []);
  return locale;
}
