import { appOrigin, build } from './profile.ts'

/** The app's backend, on the app's own origin. Callers append their path. */
export const backend = {
  base: appOrigin,
  /** Sent as `x-zelvar-key`, to the backend only. It ships in the page, so nothing may rest on its secrecy. */
  key: build.VITE_BACKEND_KEY ?? '',
}
