import { availableParallelism } from 'node:os'

import react from '@vitejs/plugin-react'
import { defineConfig } from 'vitest/config'
import { BaseSequencer, type TestSpecification } from 'vitest/node'

// Code that names a service then means the local world. Vite reads it from here, before any test runs.
process.env['VITE_PROFILE'] = 'local'

/** `npm test` uses the whole machine. Any other run shares it: two workers, and a turn to wait for. */
const isWholeSuite = process.env['COUNTS_FILE'] !== undefined

/** On a first run the largest files start first. This one is small and takes long, and nobody should wait for it alone. */
const LONGEST = 'readable.e2e.ts'

const CORE = 'src/**/core/**/*.test.ts'

class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const isLongest = ({ moduleId }: TestSpecification) => Number(moduleId.endsWith(LONGEST))
    return (await super.sort(files)).toSorted((a, b) => isLongest(b) - isLongest(a))
  }
}

export default defineConfig({
  plugins: [react()],
  test: {
    reporters: ['default', './tools/count-reporter.ts'],
    // Starting a chain copies the tables of a process's memory: one process for all workers would take a fifth longer.
    pool: 'forks',
    // With every core busy, the engine's helper threads cost more than they save, and so does collecting garbage often.
    execArgv: ['--single-threaded', '--min-semi-space-size=16'],
    isolate: true,
    // The imports of the first have no file endings, which Node refuses. The second gives each test file databases of its own.
    server: { deps: { inline: ['@scopelift/stealth-address-sdk', 'fake-indexeddb'] } },
    // A test waits for a third of its time.
    ...(isWholeSuite
      ? { silent: 'passed-only', maxWorkers: Math.ceil(availableParallelism() * 1.5) }
      : { maxWorkers: 2, globalSetup: './tools/takeTurn.ts' }),
    // How long something may take says how busy the machine is, not whether it works.
    setupFiles: ['./tools/patience.ts'],
    testTimeout: 120_000,
    hookTimeout: 120_000,
    expect: { poll: { timeout: 20_000 } },
    // Not requestAnimationFrame: gsap would wait for its next frame for ever.
    fakeTimers: {
      toFake: [
        'setTimeout',
        'clearTimeout',
        'setInterval',
        'clearInterval',
        'setImmediate',
        'clearImmediate',
        'Date',
        'performance',
      ],
    },
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          environment: 'node',
          include: ['{src,tools,world}/**/*.test.ts'],
          exclude: [CORE],
          isolate: false,
          setupFiles: './tools/freshStart.ts',
        },
      },
      {
        extends: true,
        // Core code keeps nothing between calls, so its tests need no thread of their own.
        test: { name: 'core', environment: 'node', include: [CORE], isolate: false },
      },
      {
        extends: true,
        test: {
          name: 'screen',
          environment: 'happy-dom',
          include: ['src/**/*.test.tsx'],
          isolate: false,
          setupFiles: ['./tools/freshStart.ts', './tools/screenTests.ts'],
        },
      },
      {
        extends: true,
        test: {
          name: 'e2e',
          environment: 'node',
          include: ['e2e/**/*.e2e.ts'],
          // A browser and the world's code serve one journey after another.
          isolate: false,
          testTimeout: 360_000,
          expect: { poll: { timeout: 60_000 } },
          // A journey keeps more than one core busy: a browser, its worker and the world.
          ...(isWholeSuite ? { maxWorkers: '75%' } : {}),
        },
      },
    ],
  },
})
