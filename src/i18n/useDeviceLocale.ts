import { useEffect, useState } from "react";
import { LocaleModule } from "../foundation/native/LocaleModule";

/** How the person writes numbers, whatever language the apps show; absent until it is known. */
export function useDeviceLocale(): string | undefined {
  const [locale, setLocale] = useState<string>();
  useEffect(() => {
    let isMounted = true;
    LocaleModule.getLocales().then(
      ([preferredLocale]) => isMounted && setLocale(preferredLocale?.languageTag),
      // The runtime's own way of writing numbers does too.
      () => {},
    );
    return () => {
      isMounted = false;
    };
  }, []);
  return locale;
}
