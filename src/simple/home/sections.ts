/** What lies below the money. It comes in one file: a section on its own would push down those that are read already. */
export { Activity } from './Activity.tsx'
export { Collectibles } from './Collectibles.tsx'
export { SpecialCoins } from './SpecialCoins.tsx'
export { StockSection } from './StockSection.tsx'
