import readBuildValues from "../scripts/readBuildValues.cjs";

/** The keys that the apps are built with; a missing one counts as the empty text. */
export interface ServerKeys {
  request: string;
  signature: string;
  default: string;
  metadata: string;
}

export function loadServerKeys(): ServerKeys {
  const values = readBuildValues();
  return {
    request: values.APP_AES_KEY ?? "",
    signature: values.APP_SM3_HASH_KEY ?? "",
    default: values.APP_DEFAULT_AES_KEY ?? "",
    metadata: values.APP_METADATA_AES_KEY ?? "",
  };
}
