import { monadTokens } from './monadTokens.ts'

/** The local world places its own contracts at the same addresses. */
export const kuru = {
  accountCore: '0x264123a9B96Cc1193944cC25C188f1bD3dFa670e',
  limiter: '0xF059F4AAb49Bd3AFB62134145EeAF38Fe103F0eA',
  usdc: monadTokens.USDC,
  /** By base symbol: the book and its base token. The zero address is MON. */
  markets: {
    MON: ['0xc9dE998e272d59a19CEA3783C8dd44f87A86405D', '0x0000000000000000000000000000000000000000'],
    WETH: ['0x8121EE960066e4344A213F9aC7502395502aEe7a', monadTokens.WETH],
    cbBTC: ['0xAE8E0cf4A9ff696b5f6EC0B1339200EB4c09E422', '0xd18B7EC58Cdf4876f6AFebd3Ed1730e4Ce10414b'],
    XAUt0: ['0x9d29630Ae2DCf02cB0Cf05e17F45D95f01f15798', '0x01bFF41798a0BcF287b996046Ca68b395DbC1071'],
    NVDAx: ['0xf3FB2ec6ffb2A24506769bfaA3aD9B1EeB7D41Eb', '0xc845b2894dBddd03858fd2D643B4eF725fE0849d'],
    TSLAx: ['0xf884c7631a7150F28c139a3A9f8B669258b5b285', '0x8aD3c73F833d3F9A523aB01476625F269aEB7Cf0'],
    SPYx: ['0xBb180c8B6D3eE0b4316B224C53B80dC4e354d24F', '0x90A2a4c76b5D8c0bc892A69EA28Aa775a8f2dD48'],
    QQQx: ['0xEdf008258139ee23cf2bDB9C360f69131dC72708', '0xa753A7395cAe905Cd615Da0B82A53E0560f250af'],
    EWYx: ['0xED3727e833200c849fbd18e15eD0D091c9B0F3aF', '0x299c95Eb52BFd5Bc98d924bCE17197b64864589B'],
  },
  legacy: {
    marginAccount: '0x2A68ba1833cDf93fa9Da1EEbd7F46242aD8E90c5',
    /** Knows which contracts are order books, and their vaults. */
    router: '0xd651346d7c789536ebf06dc72aE3C8502cd695CC',
    markets: [
      ['MON', 'USDC', '0x065C9d28E428A0db40191a54d33d5b7c71a9C394'],
      ['MON', 'AUSD', '0x131a2e70a5b31a517a74b8c567149bc294470da9'],
      ['WETH', 'USDC', '0xa6aFD386135B7D41A6C40C525abC4A1019b0D132'],
      ['cbBTC', 'USDC', '0x40c49f171202f91ff5d2fae34c22dd2bfdd22af0'],
    ],
  },
} as const
