/**
 * Wraps a function that loads an app's modules, so that `Platform.OS` is "ios" for them. Everything
 * else on the simulated phone behaves as on Android.
 */
export const withIOSPlatform =
  <Modules>(load: () => Promise<Modules>) =>
  async (): Promise<Modules> => {
    const { Platform } = await import("react-native");
    Object.assign(Platform, { OS: "ios" });
    return load();
  };
