import type { SettingsChange } from "../../../../phone/contract";
import { TestPhone } from "../../../../phone/testing/TestPhone";

/**
 * Creates a test phone that passes every call of the composition engine to `handleEngineCall`. Use
 * `callEngine` to forward the call to the real engine.
 */
export function createPhoneWithEngine(
  handleEngineCall: (operation: string, callEngine: () => Promise<unknown>) => Promise<unknown>,
  settings?: SettingsChange,
): TestPhone {
  const phone = new TestPhone(settings);
  const connectBackend = phone.backend.connect.bind(phone.backend);
  phone.backend.connect = (app, emit) => {
    const modules = connectBackend(app, emit);
    const callModule = modules.call.bind(modules);
    modules.call = (module, operation, args) => {
      const getResult = () => callModule(module, operation, args);
      return module === "RimeEngineModule" ? handleEngineCall(operation, getResult) : getResult();
    };
    return modules;
  };
  return phone;
}
