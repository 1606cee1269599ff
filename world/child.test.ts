import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'

import { expect, test } from 'vitest'

test.skipIf(process.platform === 'win32')(
  'an engine and its files go with their parent, even a killed one',
  async () => {
    const script = `
    const { startEngine } = await import('./world/child.ts')
    const engine = 'console.log(process.pid, process.env.HOME); setTimeout(() => {}, 60_000)'
    startEngine(process.execPath, ['--eval', engine]).stdout.pipe(process.stdout)`
    const parent = spawn(
      process.execPath,
      ['--import', './tools/typescript.mjs', '--input-type=module', '--eval', script],
      { stdio: ['ignore', 'pipe', 'inherit'] },
    )
    const [said] = (await once(parent.stdout, 'data')) as [Buffer]
    const [engine, home = ''] = said.toString().trim().split(' ')
    const left = () => [isRunning(Number(engine)), existsSync(home)]
    expect(left()).toEqual([true, true])
    parent.kill('SIGKILL')
    await expect.poll(left).toEqual([false, false])
  },
)

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0)
  } catch {
    return false
  }
}
