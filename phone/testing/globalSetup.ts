import { prepareSchemas } from "../process/composing/prepareSchemas";

/** Or the first test that types would wait for it. */
export default async function setUp(): Promise<void> {
  await prepareSchemas();
}
