import { useEffect, useState } from "react";
import { LocaleModule } from "../foundation/native/LocaleModule";

/**
 * Returns the device's locale for formatting numbers, which is independent of the interface
 * language. Undefined until the locale has been read.
 */
export function useDeviceLocale(): string | undefined {
  const [locale, setLocale] = useState<string>();
  useEffect(() => {
    let isMounted = true;
    LocaleModule.getLocales().then(
      ([preferredLocale]) => isMounted && setLocale(preferredLocale?.languageTag),
      // Without a locale, numbers are formatted in the default way of the JavaScript engine.
      () => {},
    );
    return () => {
      isMounted = false;
    };
  }, []);
  return locale;
}
