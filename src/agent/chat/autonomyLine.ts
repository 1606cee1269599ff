/*
 * Chooses one of three sentences for the model from the agent's settings. Autopilot is tested
 * first, so its sentence wins when both modes are on. The main-wallet sentence also states the
 * limits per trade and per day, the former passed through autopilotCap because it may be null.
 */
import type { AgentSettings } from '#app/settings/defaultSettings.ts'
import { autopilotCap } from '#orders/agentLimits.ts'

/** Tells the model whether its proposals wait for a tap. */
export function autonomyLine({
  autopilot,
  mainAutotrade,
  maxTradeUsd,
  mainAutotradeDailyUsd,
}: AgentSettings): string {
  if (autopilot)
    return 'Autopilot is ON: inside the on-chain policy the user granted on Monad, a swap, buy or sell you propose in this chat runs without a tap — say so when you propose one.'
  if (mainAutotrade)
    return `Main-wallet auto-trade is ON: a swap, buy, sell or Kuru limit order you propose on Monad, or a near_swap between listed NEAR tokens, runs from the user's MAIN wallet without a tap, up to ${autopilotCap(maxTradeUsd)} per trade and ${mainAutotradeDailyUsd} per day. Propose only what the user clearly asked for, and say it will run when you propose it.`
  return "Autopilot is off: every proposal waits for the user's tap."
}
