import { spawn } from 'node:child_process'

import { root } from './prepare.mjs'

export function ask(script, ...args) {
  return new Promise((resolve) => {
    const child = spawn(process.execPath, [script, ...args], { cwd: root })
    let said = ''
    for (const pipe of [child.stdout, child.stderr]) pipe.on('data', (part) => (said += part))
    child.on('close', (status) => resolve({ ok: status === 0, said: said.trim() }))
  })
}

/** The checks that read code without running it, over the whole tree or some folders. */
export const checks = {
  async types(...folders) {
    const { ok, said } = await ask('node_modules/typescript/bin/tsc', '-b', '--pretty', 'false')
    if (folders.length === 0) return { ok, said }
    // The whole tree is checked anyway; other rooms may be half-way.
    const here = new RegExp(`^(${folders.join('|')})[/(]`)
    const lines = said.split('\n')
    const kept = lines.filter((line, at) => {
      let start = at
      while (start > 0 && /^\s/.test(lines[start] ?? '')) start--
      return here.test(lines[start] ?? '')
    })
    const errors = (of) => of.filter((line) => /^\S.*error TS/.test(line)).length
    return { ok: kept.length === 0, said: kept.join('\n'), elsewhere: errors(lines) - errors(kept) }
  },
  lint: (...folders) => ask('node_modules/oxlint/bin/oxlint', '--quiet', ...folders),
  format: (...folders) =>
    ask('node_modules/oxfmt/bin/oxfmt', '--check', ...(folders.length > 0 ? folders : ['.'])),
  rooms: (...folders) => ask('tools/rooms-main.mjs', ...folders),
}

export const deadCode = () => ask('node_modules/knip/bin/knip.js', '--no-progress')
