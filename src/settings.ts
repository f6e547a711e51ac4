/**
 * Gathers the values that the build puts into the app's environment in one object for other
 * modules to import. The casts check nothing at run time: a variable that isn't set stays
 * undefined, and `imAppId` then becomes NaN.
 */
const env = import.meta.env

/** What is built into the app; `.env` explains each. */
export const settings = {
  appName: env.VITE_APP_NAME as string,
  packageName: env.VITE_PACKAGE_NAME as string,
  userApi: env.VITE_USER_API as string,
  merchantApi: env.VITE_MERCHANT_API as string,
  activityApi: env.VITE_ACTIVITY_API as string,
  attributionHost: env.VITE_ATTRIBUTION_HOST as string,
  webHost: env.VITE_WEB_HOST as string,
  webOrigins: env.VITE_WEB_ORIGINS as string,
  payHosts: env.VITE_PAY_HOSTS as string,
  faceAuthReturnHost: env.VITE_FACE_AUTH_RETURN_HOST as string,
  activityEnvelopeKey: env.VITE_ACTIVITY_ENVELOPE_KEY as string,
  activitySigningKey: env.VITE_ACTIVITY_SIGNING_KEY as string,
  imAppId: Number(env.VITE_IM_APP_ID),
  channelPassword: env.VITE_CHANNEL_PASSWORD as string,
  channelPasswordRepeated: env.VITE_CHANNEL_PASSWORD_REPEATED as string,
  filingNumber: env.VITE_FILING_NUMBER as string,
}
