import { humanizeError } from '#app/i18n/humanizeError.ts'
import type { AgentSettings } from '#app/settings/defaultSettings.ts'
import { useSettingsStore } from '#app/settings/settings.ts'
import { toast } from '#app/ui/toast.ts'

/** Changes the agent's settings as they are stored now, and says so when that fails. */
export async function changeAgentSettings(
  change: (agent: AgentSettings) => Partial<AgentSettings>,
): Promise<void> {
  try {
    await useSettingsStore.getState().update(({ agent }) => ({ agent: { ...agent, ...change(agent) } }))
  } catch (error) {
    toast(humanizeError(error), 'alert', 6000)
  }
}
