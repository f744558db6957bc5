/** Loads an app as iOS has it, as far as its code tells the platforms apart. */
export const withIOSPlatform =
  <Modules>(load: () => Promise<Modules>) =>
  async (): Promise<Modules> => {
    const { Platform } = await import("react-native");
    Object.assign(Platform, { OS: "ios" });
    return load();
  };
