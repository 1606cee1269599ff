// Fails on an import that a room may not make. The order of the rooms is in rooms.json.
import { readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'

import { parseSync } from 'rolldown/utils'

export interface Import {
  from: string
  line: number
  typeOnly: boolean
}
export interface Rooms {
  order: readonly string[]
  workers: readonly string[]
}

export function importsOf(file: string, text: string): Import[] {
  const { module } = parseSync(file, text)
  const found: Import[] = []
  const add = (from: string, start: number, typeOnly: boolean) =>
    found.push({ from, line: text.slice(0, start).split('\n').length, typeOnly })
  for (const one of module.staticImports) {
    add(one.moduleRequest.value, one.start, text.startsWith('import type', one.start))
  }
  for (const one of module.staticExports) {
    const [first] = one.entries
    if (first?.moduleRequest)
      add(
        first.moduleRequest.value,
        one.start,
        one.entries.every((entry) => entry.isType),
      )
  }
  for (const one of module.dynamicImports) {
    add(text.slice(one.moduleRequest.start + 1, one.moduleRequest.end - 1), one.start, false)
  }
  return found
}

/** Tests, their helpers and fakes, the local world and the tools: nothing of it ships. */
const isTestCode = (path: string) =>
  /\.test\.tsx?$|(^|\/)(testing\/|fake[A-Z])|^(\.\.\/)?(world|tools|e2e)\//.test(path)

/** `file` is relative to src. Answers with one sentence per fault. */
export function faults(rooms: Rooms, file: string, text: string): string[] {
  const place = (path: string) =>
    rooms.order.findIndex((room) => path === room || path.startsWith(`${room}/`))
  const isCore = (path: string) => path.split('/').includes('core')
  const within = (path: string, names: readonly string[]) => names.some((name) => path.startsWith(`${name}/`))
  const worker = rooms.workers.find((room) => file.startsWith(`${room}/`))
  const told: string[] = []
  if (place(file) < 0 && file.includes('/')) told.push(`${file}: its room is not in rooms.json`)
  for (const { from, line, typeOnly } of importsOf(file, text)) {
    const to = from.startsWith('#')
      ? from.slice(1)
      : from.startsWith('.')
        ? join(dirname(file), from)
        : undefined
    const at = `${file}:${line} imports ${from}: `
    if (to === undefined) {
      if ((isCore(file) || worker) && /^(react|zustand|@tanstack|gsap)/.test(from))
        told.push(`${at}no page library here`)
      continue
    }
    if (isTestCode(to) && !isTestCode(file)) told.push(`${at}shipped code imports no test code`)
    if (isCore(file) && !isTestCode(file) && !isCore(to) && !within(to, ['lib', 'config']))
      told.push(`${at}core stays pure`)
    if (
      worker &&
      !isTestCode(file) &&
      !isCore(to) &&
      !within(to, ['lib', 'config', ...rooms.workers]) &&
      !(typeOnly && to.startsWith('keyring/'))
    )
      told.push(`${at}workers know no page`)
    if (place(to) > place(file)) told.push(`${at}a later room${typeOnly ? ' (type only)' : ''}`)
  }
  return told
}

export function checkTree(root: string, files: readonly string[]): string[] {
  const rooms = JSON.parse(readFileSync(join(root, 'tools/rooms.json'), 'utf8')) as Rooms
  return files.flatMap((file) => faults(rooms, file, readFileSync(join(root, 'src', file), 'utf8')))
}
