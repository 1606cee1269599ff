// Prints the folder with the circuits for a profile, and builds them where a source has changed. The public profile needs
// the ceremony's points: CEREMONY_POINTS names a file that begins like its g1_compressed.dat.
import { readFileSync } from 'node:fs'

import './typescript.mjs'

const { circuitFiles } = await import('./circuits/circuitFiles.ts')
const { CEREMONY_POINTS } = process.env
const setup =
  process.argv[2] === 'local'
    ? { profile: 'local' }
    : CEREMONY_POINTS && { profile: 'public', compressedPoints: readFileSync(CEREMONY_POINTS) }
// The compiler writes to the console too: the last line counts.
console.log(setup ? await circuitFiles(setup) : '')
process.exit()
