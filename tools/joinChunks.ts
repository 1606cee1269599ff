// The bundler cuts shared code into a file for each set of screens that need it: a thousand, hundreds of them of a few lines,
// and home asked for two hundred. Small ones are joined here, where a screen then loads little that it doesn't need.
import { build, type InlineConfig, type Plugin, type Rolldown } from 'vite'

/** So many bytes of source may come along without need, if that saves one request. */
const REQUEST = 30_000
/** What opens first, one after the other: whoever needs a later one has the earlier ones. None loads code of the next. */
const OPENING = [
  ['boot/main.tsx'],
  ['boot/terms/TermsScreen.tsx', 'boot/welcome/WelcomeScreen.tsx'],
  ['boot/lock/LockScreen.tsx', 'boot/OpenWallet.tsx', 'boot/keepOutsideData.ts', 'simple/SimpleApp.tsx'],
  ['shell/PowerShell.tsx'],
  // Either home waits for it to show a sum.
  ['portfolio/load/loadPortfolio.ts'],
]

export type Chunk = Pick<
  Rolldown.OutputChunk,
  'fileName' | 'name' | 'imports' | 'isEntry' | 'isDynamicEntry' | 'moduleIds'
> & { modules: Readonly<Record<string, { renderedLength: number }>> }

interface Part {
  chunks: Chunk[]
  size: number
  /** The screens, and what else is loaded by itself, that need it. */
  users: Set<unknown>
}

/** `shared` gives the settings that the app is built with. */
export function joinChunks(shared: () => InlineConfig): Plugin {
  return {
    name: 'join-chunks',
    apply: 'build',
    config: async () => {
      const files = joined(await cut(shared()))
      const name = (id: string) => files.get(id) ?? null
      const groups = [{ name, debugName: 'joined', includeDependenciesRecursively: false }]
      return { build: { rolldownOptions: { output: { codeSplitting: { groups } } } } }
    },
  }
}

/** They are bundled by themselves, and would only take time here. */
const withoutWorkers: Plugin = {
  name: 'without-workers',
  enforce: 'pre',
  transform: (code) => code.replaceAll('import.meta.url', 'location.href'),
}

/** How the bundler itself would cut the app. Only it knows what is needed once the unused code is gone. */
async function cut(shared: InlineConfig): Promise<Chunk[]> {
  const built = await build({
    ...shared,
    plugins: [shared.plugins, withoutWorkers],
    configFile: false,
    logLevel: 'error',
    build: { ...shared.build, write: false, minify: false, cssMinify: false },
  })
  return (built as Rolldown.RolldownOutput).output.filter((file) => file.type === 'chunk')
}

/** Gives each module the name of its file. */
export function joined(chunks: readonly Chunk[]): Map<string, string> {
  const byFile = new Map(chunks.map((chunk) => [chunk.fileName, chunk]))
  const importsOf = (chunk: Chunk) => chunk.imports.flatMap((file) => byFile.get(file) ?? [])
  const users = usersOf(chunks, importsOf)
  const partOf = new Map<Chunk, Part>()
  for (const chunk of chunks) {
    const size = Object.values(chunk.modules).reduce((sum, { renderedLength }) => sum + renderedLength, 0)
    partOf.set(chunk, { chunks: [chunk], size, users: users.get(chunk) ?? new Set() })
  }
  /** Files that need each other through a third might run in the wrong order. */
  const wouldCircle = (one: Part, other: Part) => {
    const seen = new Set<Part>()
    const reaches = (from: Part): boolean =>
      from.chunks.flatMap(importsOf).some((chunk) => {
        const part = partOf.get(chunk) as Part
        if (part === one || part === other) return from !== one && from !== other
        if (seen.has(part)) return false
        seen.add(part)
        return reaches(part)
      })
    return reaches(one) || reaches(other)
  }

  const live = new Set(
    chunks.filter((chunk) => !isLoadedAlone(chunk)).map((chunk) => partOf.get(chunk) as Part),
  )
  const queue = [...live].toSorted((a, b) => b.size - a.size)
  for (let part = queue.pop(); part; part = queue.pop()) {
    const own = part
    live.delete(own)
    const partner = [...live]
      .map((other) => ({ other, gain: gainOf(own, other) }))
      .filter(({ gain }) => gain > 0)
      .toSorted((a, b) => b.gain - a.gain)
      .find(({ other }) => !wouldCircle(own, other))?.other
    if (!partner) {
      live.add(own)
      continue
    }
    partner.size += own.size
    partner.chunks.push(...own.chunks)
    for (const user of own.users) partner.users.add(user)
    for (const chunk of own.chunks) partOf.set(chunk, partner)
    if (!queue.includes(partner)) queue.push(partner)
  }
  return namesOf(new Set(partOf.values()))
}

const isLoadedAlone = ({ isEntry, isDynamicEntry }: Chunk) => isEntry || isDynamicEntry

function usersOf(
  chunks: readonly Chunk[],
  importsOf: (chunk: Chunk) => readonly Chunk[],
): Map<Chunk, Set<unknown>> {
  const allFrom = (roots: readonly Chunk[], found = new Set<Chunk>()) => {
    for (const chunk of roots) if (!found.has(chunk)) allFrom(importsOf(chunk), found.add(chunk))
    return found
  }
  const users = new Map<Chunk, Set<unknown>>()
  for (const files of OPENING) {
    const opens = (id: string) => files.some((file) => id.endsWith(`/src/${file}`))
    for (const chunk of allFrom(chunks.filter(({ moduleIds }) => moduleIds.some(opens))))
      if (!users.has(chunk)) users.set(chunk, new Set([files]))
  }
  const opening = new Set(users.keys())
  for (const entry of chunks.filter(isLoadedAlone)) {
    for (const chunk of allFrom([entry]))
      if (!opening.has(chunk)) users.set(chunk, (users.get(chunk) ?? new Set()).add(entry))
  }
  return users
}

function namesOf(parts: Iterable<Part>): Map<string, string> {
  const names = new Set<string>()
  const files = new Map<string, string>()
  for (const { chunks } of parts) {
    const own = chunks[0]?.name ?? ''
    let name = own
    for (let again = 2; names.has(name); again++) name = `${own}${again}`
    names.add(name)
    for (const { moduleIds } of chunks) for (const id of moduleIds) files.set(id, name)
  }
  return files
}

/** In bytes of source, over all screens. */
function gainOf(one: Part, other: Part): number {
  let both = 0
  for (const user of one.users) if (other.users.has(user)) both++
  return REQUEST * both - one.size * (other.users.size - both) - other.size * (one.users.size - both)
}
