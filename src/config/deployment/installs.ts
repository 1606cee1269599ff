import { build, profile } from './profile.ts'

/** Its ways are shown only where something stands here. */
export const installs = {
  android: '',
  /** The packed browser extension, beside the app. It can be packed only where the app's origin is known. */
  extension: profile === 'local' || build.VITE_APP_ORIGIN ? '/zelvar-extension.zip' : '',
}
