// npm run build: the site as it is deployed. `npm run build -- <folder> [public|local]` builds somewhere else.
import { build, install } from './prepare.mjs'

install()
const [folder = 'dist/public', profile = 'public'] = process.argv.slice(2)
build(folder, profile)
const { printSizes } = await import('./size.mjs')
if (!printSizes(folder)) process.exitCode = 1
