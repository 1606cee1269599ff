import { appOrigin, build, profile, service } from './profile.ts'

export const PERMIT2_ADDRESS = '0x000000000022d473030f116ddee9f6b43ac78ba3'

export const routes = {
  lifi: service('lifi/v1', 'https://li.quest/v1'),
  relay: service('relay', 'https://api.relay.link'),
  debridge: service('debridge/v1.0', 'https://dln.debridge.finance/v1.0'),
  symbiosis: service('symbiosis', 'https://api.symbiosis.finance'),
  jupiter: {
    keyed: service('jupiter-1/swap/v1', 'https://api.jup.ag/swap/v1'),
    keyless: service('jupiter-2/swap/v1', 'https://api.jup.ag/swap/v1'),
    key: build.VITE_JUPITER_API_KEY ?? '',
  },
  algorand: {
    api: service('algorand-router', 'https://hayrouter.txnlab.dev/api'),
    /** Public: it ships in the page. */
    key: build.VITE_ALGORAND_ROUTER_KEY ?? (profile === 'local' ? 'local' : ''),
  },
  avnu: {
    api: service('avnu', 'https://starknet.api.avnu.fi'),
    exchange: '0x04270219d365d6b017231b52e92b3fb5d7c8378b05e9abc97724537a80e93b0f',
  },
  /** The backend holds the keys of 0x, OpenOcean and Monorail and collects RFQ quotes. No access header. */
  relays: appOrigin,

  /** Not published yet; the zero address switches it off. */
  rfqContract:
    profile === 'local'
      ? '0x7a656c7661722d72667100000000000000000001'
      : '0x0000000000000000000000000000000000000000',
  candor: {
    router: '0xd2e3efca153eb574eeed7c838efde93fe38b79bc',
    rebateRouter: '0x565a73538bcc717a43aa0ee86645ac0715458257',
  },
  /** deBridge's contracts for orders, at one address on every network. In lower case. */
  dln: {
    source: '0xef4fb24ad0916217251f553c0596f8edc630eb66',
    forwarder: '0x663dc15d3c1ac63ff12e45ab68fea3f0a883c251',
  },
  monorailRouter: '0xa68a7f0601effdc65c64d9c47ca1b18d96b4352c',
  /** What a provider's route may have approved, besides the contract that it calls. In lower case. */
  spenders: {
    zerox: ['0x0000000000001ff3684f28c67538d4d072c22734', PERMIT2_ADDRESS],
    // The second on Monad and Stable.
    lifi: [
      '0x1231deb6f5749ef6ce6943a275a1d3e7486f4eae',
      '0x026f252016a7c47cdef1f05a3fc9e20c92a49c37',
      PERMIT2_ADDRESS,
    ],
    relay: ['0x4cd00e387622c35bddb9b4c962c136462338bc31'],
    debridge: ['0xef4fb24ad0916217251f553c0596f8edc630eb66', '0xa062ae8a9c5e11aaa026fc2670b0d65ccc8b2858'],
  },
} as const
