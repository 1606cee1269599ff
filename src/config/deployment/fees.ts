import { build } from './profile.ts'

/** One wallet per chain family. An empty recipient switches its fee off. */
export const fees = {
  evm: '0xab6Bae2Fc535d9A98bbBd1496534E964809c22e0',
  solana: '3ZfaRKTSsS9iAU9k7WqSibvqv28gRtXRxYBwt5KQPLZv',
  near: '261593f6d771e4a04ba248cdc93b72d3cab66155360e93e0cf979998da7d90c1',
  starknet: '0x03ff0d61c10b40851bf1a94e7aee76a57920c72ad31d1cb6d8f9c54c0c0098dd',
  algorand: 'UB5KHLOCAXZGRVOAICULQ5M5E6JDHRC3ZFO74T6X6MOKM64M2LL3NUM75I',
  native: {
    sui: '0xcf771566278b44228c058c224024a876ae8d1b17be72cd2752668f83256d4c4e',
    tron: 'TKSjJna6FEpxb62yQKfVoZbZ7GiofWZRuP',
    osmosis: 'osmo13ed3khd55xal63wmh90k2gcxmrlqhz09g9h65h',
    aptos: '0x2c206ab6ab461e1eb59342374fdc41bc67761025839b0071111c1dfb553f0a7c',
    ton: 'UQAP80Hr6y1AmUpOXjkpO-CnzFLld4v_PanYpS16A64KQGNx',
  },
  solanaTokenAccounts: {
    sol: '6eaT7VjcPU6aDJk3q5x1677kcvk6Q9v9VyS9Fwj7SXmY',
    usdc: 'DBoD6uYgji1jWUG2oeNiXAEGqzFbqr5ctD7e5zgmKJp8',
    usdt: 'DSvL3WjZuaTwfLMZKBkks1MhsqUJkPvpJ7YrSbfeMqgg',
  },
  lifiApiKey: build.VITE_LIFI_API_KEY ?? '',
}
