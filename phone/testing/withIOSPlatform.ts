/**
 * Wraps a function that loads an app's modules, so that they see "ios" as `Platform.OS`. Everything
 * else behaves as on Android.
 */
export const withIOSPlatform =
  <Modules>(load: () => Promise<Modules>) =>
  async (): Promise<Modules> => {
    const { Platform } = await import("react-native");
    Object.assign(Platform, { OS: "ios" });
    return load();
  };
