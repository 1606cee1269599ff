/** Where the app is had besides its page. Its ways are shown only where something stands here. */
export const installs = {
  /** The Android app's page in the store. */
  android: '',
  /** The packed browser extension, beside the app: "/zelvar-extension.zip". */
  extension: '',
}
