import { leaveOut } from '#lib/http/leaveOut.ts'

import { appOrigin, build, profile } from './profile.ts'

/** Callers append their path. */
export const GATEWAY_BASE = appOrigin
/** Sent as `x-zelvar-key`, to the backend only. It ships in the page, so nothing may rest on its secrecy. */
export const LWS_APP_KEY = build.VITE_BACKEND_KEY ?? ''

/** docs/backend.md says what each answers. */
const PATHS = [
  '/rpc',
  '/intents/v0',
  '/exolix/api/v2',
  '/swap/0x',
  '/swap/0xcc',
  '/swap/oo',
  '/swap/monorail',
  '/swap/jup',
  '/zec/api',
  '/mlws',
  '/social-fc',
  '/social-x',
  '/lens-api',
  '/lens-grove',
  '/lens-rpc',
  '/dizedoru',
  '/chains',
  '/monad-sponsor',
  '/rfq',
  '/websearch',
  '/stripe',
  '/blink',
  '/earn',
  '/watch',
  '/loops.json',
  '/loops-history.json',
  '/social-news.json',
  '/social-lens.json',
  '/social-calls.json',
  '/social-blocklist.json',
  '/social-moderation.json',
] as const

const isUnder = (path: string, folder: string) => path === folder || path.startsWith(`${folder}/`)

const foldersIn = (setting: string) =>
  setting.split(',').flatMap((one) => (one.trim() ? one.trim().replace(/\/+$/, '') : []))

/** Whether the host answers this path, as the build was told. What needs one that it lacks isn't offered. */
export function hostHas(path: (typeof PATHS)[number]): boolean {
  const named = build.VITE_BACKEND_PATHS ?? (profile === 'local' ? '/' : '')
  return foldersIn(named).some((folder) => isUnder(path, folder))
}

/** A slip in the setting would switch a feature off without a word. */
export const unknownPaths = (setting: string): string[] =>
  foldersIn(setting).filter((folder) => !PATHS.some((path) => isUnder(path, folder)))

/** The same of a whole address. */
export function hostLacks(url: string): boolean {
  if (!url.startsWith(`${GATEWAY_BASE}/`)) return false
  const [asked = ''] = url.slice(GATEWAY_BASE.length).split('?')
  return PATHS.some((path) => isUnder(asked, path) && !hostHas(path))
}
leaveOut(hostLacks)
