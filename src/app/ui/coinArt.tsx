/*
 * Holds the drawings of coins and networks as plain data, so that showing one needs no request.
 * `TokenIcon` turns a symbol into capitals and looks it up among the keys of `coinArt`, so a key
 * in small letters would never be found there. `satisfies` checks each entry against `CoinArt` but
 * keeps the exact keys, which is why `coinArt.ZEC` can be used without asking whether it exists.
 * Networks stand in a table of their own, `chainArt`, and carry a name as well.
 */
import type { ReactNode } from 'react'

/** How a coin looks on a square of 24 units, which its place cuts to a disc. */
export interface CoinArt {
  /**
   * A colour that has to be chosen together with `ink`, or the glyph is lost on it: the light
   * #f2f2f4 goes with a near-black ink, the dark #29296e with white.
   */
  ground: string
  /** The colour of the glyph, which it takes from the text around it. */
  ink: string
  /**
   * Bare shapes without an `<svg>` around them, so whoever draws them has to supply one with a
   * view box of 24 by 24. Parts filled with `currentColor` follow `ink`; parts with a colour of
   * their own, such as the bars of SOL, don't.
   */
  glyph: ReactNode
  /** Share of the disc that the glyph fills, if not all of its own square. */
  scale?: number
}

/**
 * For glyphs that are drawn as strokes. Without `fill: 'none'` SVG would fill the shapes as well.
 * There is no width here, so each path sets its own. Spread it first: XMR replaces the round caps
 * and joins by attributes that come after it.
 */
const line = {
  fill: 'none',
  stroke: 'currentColor',
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
} as const

/** The coins that are shown without asking anybody for a picture. */
export const coinArt = {
  MON: {
    ground: '#836ef9',
    ink: '#fff',
    glyph: (
      <path
        fill="currentColor"
        fillRule="evenodd"
        d="M12 5.2C10 5.2 5.2 10 5.2 12S10 18.8 12 18.8 18.8 14 18.8 12 14 5.2 12 5.2zm-1 10.6c-.9-.3-2.9-3.9-2.7-4.8s3.9-2.9 4.8-2.7 2.9 3.9 2.7 4.8-3.9 2.9-4.8 2.7z"
      />
    ),
  },
  ETH: {
    ground: '#eceff8',
    ink: '#627eea',
    glyph: (
      <>
        <path fill="currentColor" d="m12 4.5 4.6 7.7L12 15zM12 16.2l4.6-2.7L12 19.5z" />
        <path fill="currentColor" opacity=".6" d="M12 4.5 7.4 12.2 12 15zM12 16.2l-4.6-2.7L12 19.5z" />
      </>
    ),
  },
  SOL: {
    ground: '#101018',
    ink: '#19fb9b',
    glyph: (
      <>
        <path fill="#19fb9b" d="M8.3 7h9l-1.8 2.2h-9z" />
        <path fill="#5bb8d6" d="M6.5 10.9h9l1.8 2.2h-9z" />
        <path fill="#9959fb" d="M8.3 14.8h9L15.5 17h-9z" />
      </>
    ),
  },
  BTC: {
    ground: '#f7931a',
    ink: '#fff',
    glyph: (
      <path
        {...line}
        strokeWidth="1.6"
        d="M9.5 7.2h3.6a2.2 2.2 0 0 1 0 4.5H9.5zm0 4.5h4.1a2.5 2.5 0 0 1 0 5H9.5zM10.8 5.6v1.6m2.3-1.6v1.6m-2.3 9.5v1.6m2.3-1.6v1.6"
      />
    ),
  },
  USDC: {
    ground: '#2775ca',
    ink: '#fff',
    glyph: (
      <>
        <path
          {...line}
          strokeWidth="1.5"
          d="M12 6.6v1.5m0 7.8v1.5M14.7 9.7c-.4-1-1.4-1.6-2.7-1.6-1.5 0-2.6.7-2.6 1.9 0 2.7 5.3 1.3 5.3 4 0 1.2-1.2 2-2.7 2-1.4 0-2.5-.7-2.8-1.7"
        />
        <path {...line} strokeWidth="1.4" d="M9.3 5.4a7.2 7.2 0 0 0 0 13.2M14.7 5.4a7.2 7.2 0 0 1 0 13.2" />
      </>
    ),
  },
  ZEC: {
    ground: '#f4b728',
    ink: '#1b1508',
    scale: 0.78,
    glyph: <path {...line} strokeWidth="2.6" d="M7.4 7.4h9.2l-9.2 9.2h9.2M12 4.2v3.2m0 9.2v3.2" />,
  },
  XMR: {
    ground: '#ff6600',
    ink: '#fff',
    glyph: (
      <path
        {...line}
        strokeLinecap="butt"
        strokeLinejoin="miter"
        strokeWidth="2.6"
        d="M4.8 15V8.5l7.2 7 7.2-7V15"
      />
    ),
  },
  NEAR: {
    ground: '#f2f2f4',
    ink: '#0b0b0e',
    glyph: <path {...line} strokeWidth="2.2" d="M7.8 16.6V7.4l8.4 9.2V7.4" />,
  },
  QTC: {
    ground: '#0f2b2e',
    ink: '#5ff0d0',
    glyph: (
      <path
        {...line}
        strokeWidth="2"
        d="M6.2 12a5.8 5.8 0 1 0 11.6 0a5.8 5.8 0 1 0-11.6 0zM13.4 13.4l4.4 4.4"
      />
    ),
  },
  STRK: {
    ground: '#29296e',
    ink: '#fff',
    glyph: (
      <>
        <path {...line} strokeWidth="2" d="M4.6 16.4c4.4.9 6.2-1.6 7.8-4.3 1.5-2.6 3.4-4.8 7-4" />
        <path fill="#ec796b" d="M15.4 15.8a1.7 1.7 0 1 0 3.4 0a1.7 1.7 0 1 0-3.4 0z" />
        <path fill="currentColor" d="m7.6 5.6.8 2 2 .8-2 .8-.8 2-.8-2-2-.8 2-.8z" />
      </>
    ),
  },
  ALGO: {
    ground: '#f2f2f4',
    ink: '#0b0b0e',
    glyph: <path {...line} strokeWidth="2" d="M7 17.2 12.6 7l2.9 10.2M10 17.2l3.9-6.8 2.8-.4" />,
  },
} satisfies Readonly<Record<string, CoinArt>>

/** Networks that are known by a sign of their own, not by their coin. */
export const chainArt = {
  robinhood: {
    name: 'Robinhood Chain',
    ground: '#00c805',
    ink: '#0b0b0e',
    scale: 0.72,
    glyph: (
      <path
        fill="currentColor"
        d="M21 2.6C13.3 2.5 7.4 5.9 5.3 12.4L2.6 21.4l1.9-.6c.9-3.6 2.6-6.9 5.2-9.7-1.6 2.9-2.7 5.9-3.2 9 4.9-.3 8.9-2.3 11.2-5.6l-3.5.3 4.9-3.3c1.200-2.500 1.800-5.400 1.900-8.900z"
      />
    ),
  },
  base: {
    name: 'Base',
    ground: '#0052ff',
    ink: '#fff',
    glyph: <rect fill="currentColor" x="7.4" y="7.4" width="9.2" height="9.2" rx="1.1" />,
  },
} satisfies Readonly<Record<string, CoinArt & { name: string }>>
