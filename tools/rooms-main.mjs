// Prints every import that a room may not make: node tools/rooms-main.mjs [folder]
import './typescript.mjs'
import { readdirSync } from 'node:fs'
import { join, relative } from 'node:path'

const { checkTree } = await import('./rooms.ts')
const root = join(import.meta.dirname, '..')
const only = relative('src', process.argv[2] ?? 'src')
const files = readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' })
  .map((file) => file.replaceAll('\\', '/'))
  .filter((file) => /\.tsx?$/.test(file) && file.startsWith(only))
const told = checkTree(root, files)
for (const line of told) console.log(line)
process.exitCode = told.length > 0 ? 1 : 0
