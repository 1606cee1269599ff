import { onTestFinished } from 'vitest'

import type { SetupChoice } from '#passwords/session/access/VaultSetup.ts'
import type { KovraOptions } from '#passwords/session/Device.ts'
import { KovraController } from '#passwords/session/KovraController.ts'

import { type TestHost, testPlatform } from './testPlatform.ts'

/** A started controller on a device of its own, stopped when the test ends. */
export async function testController(options: KovraOptions, host?: TestHost) {
  const device = testPlatform(host)
  const controller = new KovraController(device.platform, { syncEveryMs: 0, ...options })
  onTestFinished(() => controller.stop())
  await controller.start()

  /** Up to the last step. Answers with the two recovery parts. */
  const prepare = async (choice: SetupChoice = { unlock: 'device' }) => {
    const { kitFileName, words, confirmIndex } = await controller.beginSetup(choice)
    await controller.saveKit()
    controller.confirmWord(` ${words?.[confirmIndex]?.toUpperCase()} `)
    return { kitText: device.files.get(kitFileName) ?? '', phrase: words?.join(' ') }
  }
  const setUp = async (choice?: SetupChoice) => {
    const parts = await prepare(choice)
    await controller.completeSetup()
    await controller.sync()
    return parts
  }
  const titles = () => controller.getState().entries.map(({ entry }) => entry.title)
  return { ...device, controller, state: controller.getState, prepare, setUp, titles }
}

export type TestController = Awaited<ReturnType<typeof testController>>
