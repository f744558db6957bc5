import { prepareSchemas } from "../process/composing/prepareSchemas";

/**
 * Prepares the typing dictionaries once, before all tests. Otherwise, the first test that types
 * would have to wait for them.
 */
export default async function setUp(): Promise<void> {
  await prepareSchemas();
}
