/** The query parameters of the sign-in link, and the time of the sign-in. */
export interface AuthInfo {
  user_id: string;
  email?: string;
  /** If it is present, the user is signed in. */
  access_token?: string;
  /** The credential that is sent with every request. */
  refresh_token?: string;
  login_time?: number;
  [further: string]: string | number | undefined;
}

export type Platform = "ios" | "android";

/** The signed-in user: their credentials, and the account as the server last sent it. */
export interface UserInfo {
  auth?: AuthInfo;
  user_id?: string;
  /** Sent by the server. Older versions also stored the address from the sign-in link here. */
  email?: string;
  /** Used only for telemetry. May be empty. */
  client_user_id?: string;
  /** Missing until the server has sent the account. */
  created_at?: string;
  /** Interface language of the account. */
  locale?: string | null;
  onboarding?: {
    [platform in Platform]?: { completed?: boolean };
  };
  /** Only the first target language is used. */
  translation_settings?: { target_languages?: string[] };
  adjust_user_key?: string;
  /** The server's public key, for data that only the server may read. */
  rsa_public_key?: string;
}
