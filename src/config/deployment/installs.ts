import { build } from './profile.ts'

/** Where the app is had besides its page. An empty value means that there is no such thing yet. */
export const installs = {
  /** The Android app's page in the store. */
  android: '',
  /** Packed beside the app when the build knows the address that the extension has to ask. */
  extension: build.VITE_APP_ORIGIN ? '/zelvar-extension.zip' : '',
}
