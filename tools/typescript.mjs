// Lets Node 20 run the repository's TypeScript files as they are; newer versions can do it by themselves.
import { readFile } from 'node:fs/promises'
import { register } from 'node:module'
import { fileURLToPath } from 'node:url'
import { isMainThread } from 'node:worker_threads'

import { transformSync } from 'rolldown/utils'

if (isMainThread && !process.features.typescript) register(import.meta.url)

export async function load(url, context, next) {
  // What the build makes a worker of is only named here.
  const [worker, asked] = url.split('?')
  if (asked === 'worker&url')
    return { format: 'module', source: `export default ${JSON.stringify(worker)}`, shortCircuit: true }
  if (!url.startsWith('file:') || !url.endsWith('.ts')) return next(url, context)
  const file = fileURLToPath(url)
  const { code, map, errors } = transformSync(file, await readFile(file, 'utf8'), {
    sourcemap: true,
    typescript: { onlyRemoveTypeImports: true },
  })
  if (errors.length > 0) throw new SyntaxError(`${file}: ${errors[0].message}`)
  const inline = Buffer.from(JSON.stringify(map)).toString('base64')
  return {
    format: 'module',
    source: `${code}\n//# sourceMappingURL=data:application/json;base64,${inline}`,
    shortCircuit: true,
  }
}
