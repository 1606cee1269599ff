import { writeFileSync } from 'node:fs'

import type { Reporter, TestModule, TestSpecification, Vitest } from 'vitest/node'

/** Ends a run with the plain line that any CI can read, or leaves the counts where a longer run collects them. */
export default class CountReporter implements Reporter {
  #workers = 0
  #waiting = 0

  onInit({ config }: Vitest): void {
    this.#workers = Number(config.maxWorkers)
    // The longer run that we belong to was ended, or killed.
    process.once('disconnect', () => process.exit(1))
    process.channel?.unref()
  }

  onTestRunStart(files: readonly TestSpecification[]): void {
    this.#waiting = files.length
  }

  /** Tells the longer run when the first worker has nothing left to do. */
  onTestModuleEnd(): void {
    if (--this.#waiting === this.#workers - 1) process.send?.('idle')
  }

  onTestRunEnd(modules: readonly TestModule[], errors: readonly unknown[]): void {
    const counts = { passed: 0, failed: errors.length, skipped: 0 }
    const failures = errors.map((error) => `outside any test: ${firstLine(error)}`)
    for (const module of modules) {
      const where = module.relativeModuleId
      counts.failed += module.errors().length
      failures.push(...module.errors().map((error) => `${where}: ${firstLine(error)}`))
      for (const test of module.children.allTests()) {
        const { state, errors: causes } = test.result()
        counts[state === 'pending' ? 'skipped' : state]++
        if (state === 'failed') failures.push(`${where} > ${test.fullName}: ${firstLine(causes[0])}`)
      }
    }
    const file = process.env['COUNTS_FILE']
    if (file) writeFileSync(file, JSON.stringify({ counts, failures }))
    else
      process.on('exit', () =>
        console.log(`${counts.passed} passed, ${counts.failed} failed, ${counts.skipped} skipped`),
      )
  }
}

const firstLine = (error: unknown) =>
  String((error as { message?: unknown } | undefined)?.message).split('\n')[0]
