// Publishes the agent's manual as /agent/manual, from the constants whose hash the receipts carry.
import { join } from 'node:path'

import { type Plugin, runnerImport } from 'vite'

const FILE = 'agent/manual'

async function manual(): Promise<string> {
  const source = join(import.meta.dirname, '../src/core/agent/manual/manual.ts')
  return (await runnerImport<{ AGENT_MANUAL: string }>(source)).module.AGENT_MANUAL
}

export const agentManual: Plugin = {
  name: 'agent-manual',
  configureServer: ({ middlewares }) => {
    middlewares.use(`/${FILE}`, (_, response, fail) => {
      manual().then((text) => response.setHeader('content-type', 'text/plain; charset=utf-8').end(text), fail)
    })
  },
  async generateBundle() {
    this.emitFile({ type: 'asset', fileName: FILE, source: await manual() })
  },
}
