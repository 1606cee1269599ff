import { scanT } from './texts.ts'

/** The first pattern that matches a flag's English label names its text; what it captures is the text's figure. */
const SCAN_FLAG_KEYS = [
  [/^Very low liquidity \(<\$10k\) — high slippage \/ rug risk$/, 'scan.flag.veryLowLiq'],
  [/^Low liquidity \(<\$50k\)$/, 'scan.flag.lowLiq'],
  [/^Liquidity \$(.+)$/, 'scan.flag.liq'],
  [/^Brand new \(<24h old\)$/, 'scan.flag.brandNew'],
  [/^(\d+) days old$/, 'scan.flag.daysOld'],
  [/^Thin 24h volume$/, 'scan.flag.thinVolume'],
  [/^24h vol \$(.+)$/, 'scan.flag.volume'],
  [/^No socials or website listed$/, 'scan.flag.noSocials'],
  [/^Bought again and again, never sold \(24h\)$/, 'scan.flag.neverSold'],
  [/^Sells heavily outpacing buys \(24h\)$/, 'scan.flag.sellsOutpacing'],
  [/^Pre-bond — trading on the pump\.fun bonding curve, not a DEX yet$/, 'scan.flag.pumpPreBond'],
  [/^Thin curve liquidity \(\$(.+)\)$/, 'scan.flag.thinCurveLiq'],
  [/^Curve liquidity \$(.+)$/, 'scan.flag.curveLiq'],
  [/^Graduated — trading in a real pool, not on the curve$/, 'scan.flag.graduated'],
  [/^On the nad\.fun bonding curve — (.+)% to graduation$/, 'scan.flag.nadCurvePct'],
  [/^On the nad\.fun bonding curve, not a DEX yet$/, 'scan.flag.nadCurve'],
  [/^Only (\d+) holder$/, 'scan.flag.onlyHolders.one'],
  [/^Only (\d+) holders$/, 'scan.flag.onlyHolders.other'],
  [/^Creator still holds (.+) of supply$/, 'scan.flag.creatorHolds'],
  [/^One wallet holds (.+) of supply$/, 'scan.flag.oneWallet'],
  [/^Largest holder has (.+) of supply$/, 'scan.flag.largestHolder'],
  [/^Top 10 wallets hold (.+)$/, 'scan.flag.top10Wallets'],
  [/^Top 10 hold (.+) — spread out$/, 'scan.flag.top10Spread'],
  [/^([\d,.\s]+) holders$/, 'scan.flag.holders'],
  [/^Flagged NSFW on nad\.fun$/, 'scan.flag.nsfw'],
] as const

/** A flag in the person's language; one that isn't known stays as it is. */
export function scanFlagText(label: string): string {
  for (const [pattern, key] of SCAN_FLAG_KEYS) {
    const match = pattern.exec(label)
    if (match) return scanT(key, { v: match[1] ?? '' })
  }
  return label
}
