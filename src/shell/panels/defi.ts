import type { LinkReader, RoomWiring } from '#shell/wiring/RoomWiring.ts'

const loops: LinkReader = (address) => {
  if (address.searchParams.get('open') !== 'loop') return undefined
  address.searchParams.delete('open')
  return { view: 'loop', tab: 'wallet' }
}

export const wiring: RoomWiring = {
  links: [loops],
}
