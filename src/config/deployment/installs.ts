import { build, profile } from './profile.ts'

/** Where the app is had besides its page. Its ways are shown only where something stands here. */
export const installs = {
  /** The Android app's page in the store. */
  android: '',
  /** The packed browser extension, beside the app. It can be packed only where the app's origin is known. */
  extension: profile === 'local' || build.VITE_APP_ORIGIN ? '/zelvar-extension.zip' : '',
}
