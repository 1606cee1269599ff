// npm run build: the site as it is deployed. `npm run build -- <folder> [public|local]` builds somewhere else.
import { build, install } from './prepare.mjs'

install()
const [folder = 'dist/public', profile = 'public'] = process.argv.slice(2)
build(folder, profile)
await import('./size.mjs').then(({ printSizes }) => printSizes(folder))
