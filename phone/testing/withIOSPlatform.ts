/**
 * Loads an app's modules with "ios" as the platform. Everything else on the simulated phone remains
 * as on Android.
 */
export const withIOSPlatform =
  <Modules>(load: () => Promise<Modules>) =>
  async (): Promise<Modules> => {
    const { Platform } = await import("react-native");
    Object.assign(Platform, { OS: "ios" });
    return load();
  };
