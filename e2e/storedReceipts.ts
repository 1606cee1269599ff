/// <reference lib="dom" />
import type { Page } from 'playwright-core'

import { agentKeys } from '#config/storageKeys/agent.ts'
import type { AgentReceipt } from '#receipts/core/receipt.ts'

/** The agent's receipts as the page has stored them, newest first. */
export function storedReceipts(page: Page): Promise<AgentReceipt[]> {
  return page.evaluate(
    (key) =>
      new Promise<AgentReceipt[]>((resolve) => {
        const opening = indexedDB.open('zelvar')
        opening.onsuccess = () => {
          const read = opening.result.transaction('kv').objectStore('kv').get(key)
          read.onsuccess = () => resolve((read.result as AgentReceipt[] | undefined) ?? [])
          opening.result.close()
        }
      }),
    agentKeys.receipts,
  )
}
