import type { SettingsChange } from "../../../../phone/contract";
import { TestPhone } from "../../../../phone/testing/phone";

/** A phone whose composition engine answers as the test says; `answer` asks the real one. */
export function phoneWithEngine(
  reply: (operation: string, answer: () => Promise<unknown>) => Promise<unknown>,
  settings?: SettingsChange,
): TestPhone {
  const phone = new TestPhone(settings);
  const connect = phone.computer.connect.bind(phone.computer);
  phone.computer.connect = (app, emit) => {
    const modules = connect(app, emit);
    const call = modules.call.bind(modules);
    modules.call = (module, operation, args) => {
      const answer = () => call(module, operation, args);
      return module === "RimeEngineModule" ? reply(operation, answer) : answer();
    };
    return modules;
  };
  return phone;
}
