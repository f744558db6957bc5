/** Some phones lack a module. What cannot do without it fails, so that people can be told. */
export function requireModule<Module>(
  module: Module | null | undefined,
  moduleName: string,
): Module {
  if (module) return module;
  throw new Error(`This phone has no ${moduleName}.`);
}
