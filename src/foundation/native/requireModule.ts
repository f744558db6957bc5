/**
 * Returns a native module that some devices don't have. Throws if it is missing, so that the caller
 * can show an error to the user.
 */
export function requireModule<Module>(
  module: Module | null | undefined,
  moduleName: string,
): Module {
  if (module) return module;
  throw new Error(`The native module ${moduleName} is missing on this device.`);
}
