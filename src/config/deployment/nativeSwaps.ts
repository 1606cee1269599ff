import { build, profile, service } from './profile.ts'

/** The routers of Sui, Osmosis, Aptos and TON. Tron's is Relay, in `routes`. */
export const nativeRouters = {
  aftermath: `${service('aftermath', 'https://aftermath.finance')}/api/router`,
  skip: `${service('skip', 'https://api.skip.build')}/v2/fungible`,
  stonFi: service('stonfi', 'https://api.ston.fi'),
  panora: {
    api: service('panora', 'https://api.panora.exchange'),
    /** Public: it ships in the page. Without it, APT can't be swapped. */
    key: build.VITE_PANORA_API_KEY ?? (profile === 'local' ? 'local' : ''),
    package: '0x1c3206329806286fd2223647c9f9b130e66baeb6d7224a18c1f642ffe48f3b4c',
  },
}
