/**
 * The choices for sorting, from which the type of a valid id is derived.
 */
export const HUB_SORT_OPTIONS = [
  { id: 'value', label: 'Value' },
  { id: 'recent', label: 'Recent' },
  { id: 'change', label: '24h' },
  { id: 'name', label: 'A–Z' },
  { id: 'balance', label: 'Amount' },
] as const

export type HubSort = (typeof HUB_SORT_OPTIONS)[number]['id']
