// Prints every import that a room may not make: node tools/rooms-main.mjs [folder …]
import './typescript.mjs'
import { readdirSync } from 'node:fs'
import { join, relative } from 'node:path'

const { checkTree } = await import('./rooms.ts')
const root = join(import.meta.dirname, '..')
const only = process.argv.slice(2).map((folder) => relative('src', folder))
const files = readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' })
  .map((file) => file.replaceAll('\\', '/'))
  .filter(
    (file) => /\.tsx?$/.test(file) && (only.length === 0 || only.some((folder) => file.startsWith(folder))),
  )
const told = checkTree(root, files)
for (const line of told) console.log(line)
process.exitCode = told.length > 0 ? 1 : 0
