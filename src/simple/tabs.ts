import type { IconName } from '#app/ui/icons.ts'

export const SIMPLE_TABS = ['home', 'explore', 'friends', 'social'] as const

export type SimpleTab = (typeof SIMPLE_TABS)[number]

export const TAB_ICONS: Readonly<Record<SimpleTab, IconName>> = {
  home: 'home',
  explore: 'explore',
  friends: 'friends',
  social: 'bubble',
}
