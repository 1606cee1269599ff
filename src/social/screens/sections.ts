import { type ComponentType, createElement } from 'react'

import type { IconName } from '#app/ui/icons.ts'
import { GhostRows } from '#app/ui/GhostRows.tsx'
import { lazyScreen } from '#app/ui/lazyScreen.ts'
import { hostHas } from '#config/deployment/backend.ts'
import { mail } from '#config/deployment/mail.ts'
import { INSCRIPTION_ADDRESS } from '#config/deployment/social.ts'

import { useSection } from './useSection.ts'

export type SectionId = 'feed' | 'following' | 'news' | 'brethels' | 'messages' | 'me'

export interface SectionRow {
  readonly id: SectionId
  readonly name: 'forYou' | 'following' | 'news' | 'brethels' | 'messages' | 'persona'
  /** Instead of its name. */
  readonly icon?: IconName
  /** Only after the age notice and the choice of an identity. */
  readonly gated?: true
  /** False where the build lacks its contract or the host its file. */
  readonly isThere?: boolean
  /** Takes what it needs from `useSection`. */
  readonly Screen: ComponentType
}

const screen = (load: () => Promise<ComponentType>) => lazyScreen(load, () => createElement(GhostRows))

const ALL: readonly SectionRow[] = [
  {
    id: 'feed',
    name: 'forYou',
    isThere: INSCRIPTION_ADDRESS !== '' || hostHas('/social-lens.json') || hostHas('/social-calls.json'),
    gated: true,
    Screen: screen(() => import('./feed/Feed.tsx').then((file) => file.ForYou)),
  },
  {
    id: 'following',
    name: 'following',
    gated: true,
    Screen: screen(() => import('./feed/Feed.tsx').then((file) => file.Following)),
  },
  {
    id: 'news',
    name: 'news',
    isThere: hostHas('/social-news.json'),
    Screen: screen(() => import('./news/News.tsx').then((file) => file.News)),
  },
  {
    id: 'brethels',
    name: 'brethels',
    icon: 'flag',
    isThere: INSCRIPTION_ADDRESS !== '',
    gated: true,
    Screen: screen(() => import('./brethel/Brethels.tsx').then((file) => file.Brethels)),
  },
  {
    id: 'messages',
    name: 'messages',
    icon: 'mail',
    isThere: mail.contract !== '',
    Screen: screen(async () => {
      const { Messages } = await import('#messaging/screens/Messages.tsx')
      return () => createElement(Messages, { account: useSection().account, beside: true })
    }),
  },
  {
    id: 'me',
    name: 'persona',
    icon: 'person',
    gated: true,
    Screen: screen(() => import('./persona/PersonaScreen.tsx').then((file) => file.PersonaScreen)),
  },
]

export const SECTIONS = ALL.filter(({ isThere = true }) => isThere)
