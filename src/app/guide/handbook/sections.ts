import type { IconName } from '#app/ui/icons.ts'
import { hostHas } from '#config/deployment/backend.ts'
import { confidentialRegistries } from '#config/deployment/confidential.ts'
import { mail } from '#config/deployment/mail.ts'

import type { useGuideT } from './texts.ts'

type Key = Parameters<ReturnType<typeof useGuideT>>[0]

export type GuideBlock =
  | { is: 'text' | 'warning'; text: Key }
  | { is: 'checks'; texts: readonly Key[] }
  /** Pairs of a title and what it means. */
  | { is: 'cards' | 'steps'; items: readonly (readonly [title: Key | { name: string }, text: Key])[] }
  | { is: 'picture'; src: string; alt: Key }

export interface GuideSection {
  id: string
  /** On its chip. */
  label: Key
  icon: IconName
  eyebrow: Key
  title: Key
  blocks: readonly GuideBlock[]
}

const text = (key: Key): GuideBlock => ({ is: 'text', text: key })
const warning = (key: Key): GuideBlock => ({ is: 'warning', text: key })
const picture = (name: string, alt: Key): GuideBlock => ({ is: 'picture', src: `/guide/${name}.png`, alt })

/** What this build can't do isn't promised. */
export const GUIDE_SECTIONS: readonly GuideSection[] = [
  {
    id: 'guide-what',
    label: 'guide.toc.what',
    icon: 'ghost',
    eyebrow: 'guide.what.eyebrow',
    title: 'guide.toc.what',
    blocks: [
      text('guide.what.p1'),
      text('guide.what.p2'),
      { is: 'checks', texts: ['guide.what.check1', 'guide.what.check2', 'guide.what.check3'] },
      warning('guide.what.warn'),
    ],
  },
  {
    id: 'guide-around',
    label: 'guide.toc.around',
    icon: 'explore',
    eyebrow: 'guide.around.eyebrow',
    title: 'guide.toc.around',
    blocks: [
      text('guide.around.intro'),
      {
        is: 'cards',
        items: [
          ['guide.around.wallet', 'guide.around.walletDesc'],
          ['guide.around.trade', 'guide.around.tradeDesc'],
          ['guide.around.agent', 'guide.around.agentDesc'],
          ['guide.around.nfts', 'guide.around.nftsDesc'],
          ['guide.around.settings', 'guide.around.settingsDesc'],
        ],
      },
      text('guide.around.mode'),
      text('guide.around.networth'),
      picture('home', 'guide.around.shot'),
    ],
  },
  {
    id: 'guide-receive',
    label: 'guide.toc.receive',
    icon: 'request',
    eyebrow: 'guide.receive.eyebrow',
    title: 'guide.receive.title',
    blocks: [
      text('guide.receive.p1'),
      {
        is: 'cards',
        items: [
          ['guide.receive.evm', 'guide.receive.evmDesc'],
          ['guide.receive.sol', 'guide.receive.solDesc'],
          [{ name: 'Bitcoin · Dogecoin · Zcash · Monero' }, 'guide.receive.otherDesc'],
        ],
      },
      text('guide.receive.p2'),
      picture('receive', 'guide.receive.shot'),
    ],
  },
  {
    id: 'guide-send',
    label: 'guide.toc.send',
    icon: 'send',
    eyebrow: 'guide.send.eyebrow',
    title: 'guide.send.title',
    blocks: [
      text('guide.send.intro'),
      {
        is: 'steps',
        items: [
          ['guide.send.step1', 'guide.send.step1Desc'],
          ['guide.send.step2', 'guide.send.step2Desc'],
          ['guide.send.step3', 'guide.send.step3Desc'],
        ],
      },
      text('guide.send.fee'),
      warning('guide.send.warn'),
      picture('send', 'guide.send.shot'),
    ],
  },
  {
    id: 'guide-swap',
    label: 'guide.toc.swap',
    icon: 'trade',
    eyebrow: 'guide.swap.eyebrow',
    title: 'guide.swap.title',
    blocks: [
      text('guide.swap.p1'),
      text('guide.swap.p2'),
      { is: 'checks', texts: ['guide.swap.check1', 'guide.swap.check2', 'guide.swap.check3'] },
      picture('trade', 'guide.swap.shotTrade'),
      picture('swap', 'guide.swap.shotSwap'),
    ],
  },
  {
    id: 'guide-multi',
    label: 'guide.toc.multi',
    icon: 'friends',
    eyebrow: 'guide.multi.eyebrow',
    title: 'guide.multi.title',
    blocks: [
      text('guide.multi.p1'),
      {
        is: 'cards',
        items: [
          ['guide.multi.vs', 'guide.multi.vsDesc'],
          ['guide.multi.switching', 'guide.multi.switchingDesc'],
          [{ name: 'DivizOvi' }, 'guide.multi.divizoviDesc'],
        ],
      },
    ],
  },
  {
    id: 'guide-private',
    label: 'guide.toc.private',
    icon: 'mask',
    eyebrow: 'guide.private.eyebrow',
    title: 'guide.toc.private',
    blocks: [
      text('guide.private.p1'),
      ...(Object.values(confidentialRegistries).some(Boolean) ? [text('guide.private.balance')] : []),
      ...(mail.contract ? [text('guide.private.receive')] : []),
      text('guide.private.p3'),
    ],
  },
  {
    id: 'guide-backup',
    label: 'guide.toc.backup',
    icon: 'shield',
    eyebrow: 'guide.backup.eyebrow',
    title: 'guide.backup.title',
    blocks: [
      text('guide.backup.intro'),
      {
        is: 'cards',
        items: [
          ['guide.backup.phrase', 'guide.backup.phraseDesc'],
          ['guide.backup.vault', 'guide.backup.vaultDesc'],
        ],
      },
      text('guide.backup.restore'),
      {
        is: 'cards',
        items: [
          ['guide.backup.autoLock', 'guide.backup.autoLockDesc'],
          ['guide.backup.panic', 'guide.backup.panicDesc'],
        ],
      },
      picture('settings', 'guide.backup.shot'),
    ],
  },
  ...(hostHas('/stripe')
    ? [
        {
          id: 'guide-card',
          label: 'guide.toc.card',
          icon: 'card',
          eyebrow: 'guide.card.eyebrow',
          title: 'guide.card.title',
          blocks: [text('guide.card.p1')],
        } as const,
      ]
    : []),
  {
    id: 'guide-safety',
    label: 'guide.toc.safety',
    icon: 'lock',
    eyebrow: 'guide.safety.eyebrow',
    title: 'guide.toc.safety',
    blocks: [
      {
        is: 'checks',
        texts: [
          'guide.safety.never',
          'guide.safety.weNever',
          'guide.safety.verify',
          'guide.safety.small',
          'guide.safety.sign',
        ],
      },
      warning('guide.safety.warn'),
    ],
  },
]
