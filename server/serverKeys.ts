import readBuildValues from "../scripts/readBuildValues.cjs";

/** Encryption and signing keys that the server shares with the apps. Empty if not configured. */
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
