import { writeFileSync } from 'node:fs'

import type { Reporter, TestModule } from 'vitest/node'

/** Ends a run with the plain line that any CI can read, or leaves the counts where a longer run collects them. */
export default class CountReporter implements Reporter {
  onInit(): void {
    // The longer run that we belong to was ended, or killed.
    process.once('disconnect', () => process.exit(1))
    process.channel?.unref()
  }

  onTestRunEnd(modules: readonly TestModule[], errors: readonly unknown[]): void {
    const counts = { passed: 0, failed: errors.length, skipped: 0 }
    for (const module of modules) {
      counts.failed += module.errors().length
      for (const test of module.children.allTests()) {
        const { state } = test.result()
        counts[state === 'pending' ? 'skipped' : state]++
      }
    }
    const file = process.env['COUNTS_FILE']
    if (file) writeFileSync(file, JSON.stringify(counts))
    else
      process.on('exit', () =>
        console.log(`${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`),
      )
  }
}
