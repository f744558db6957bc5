import { prepareSchemas } from "../process/composing/prepareSchemas";

/** Or the first test that types would wait for it. */
export default async function prepare(): Promise<void> {
  await prepareSchemas();
}
