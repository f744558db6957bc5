/**
 * Returns a native module, or throws if it is missing. Use this function for modules that not every
 * device has, so that the caller can show an error to the user.
 */
export function requireModule<Module>(
  module: Module | null | undefined,
  moduleName: string,
): Module {
  if (module) return module;
  throw new Error(`The native module ${moduleName} is missing on this device.`);
}
