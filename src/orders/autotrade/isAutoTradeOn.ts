import type { AgentSettings } from '#app/settings/defaultSettings.ts'

/** Autopilot takes its place: the two never run together. */
export const isAutoTradeOn = ({ mainAutotrade, autopilot }: AgentSettings): boolean =>
  mainAutotrade && !autopilot
