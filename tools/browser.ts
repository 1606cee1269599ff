import { existsSync } from 'node:fs'
import { mkdir, mkdtemp, readFile, rename, rm, statfs, writeFile } from 'node:fs/promises'
import { delimiter, join, resolve } from 'node:path'

export interface Browser {
  executablePath: string
  env: Record<string, string>
  args: string[]
  ignoreDefaultArgs: string[]
}

/** What a full Chromium reaches for by itself: its autofill service, and sites that a journey fulfils. Never resolved. */
export const DEAD_HOSTS = ['content-autofill.googleapis.com', '*.site.example']

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** CHROMIUM_PATH, or one on PATH, or the one that an npm package carries. */
export async function findBrowser(): Promise<Browser> {
  const env = Object.fromEntries(
    Object.entries(process.env).filter((entry): entry is [string, string] => entry[1] !== undefined),
  )
  const args = [
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    // With every core busy, the engine's helper threads cost more than they save. Workers are not among them.
    '--js-flags=--single-threaded',
    '--no-sandbox',
    `--host-resolver-rules=${DEAD_HOSTS.map((host) => `MAP ${host} ~NOTFOUND`).join(', ')}`,
  ]
  const own =
    process.env['CHROMIUM_PATH'] ??
    (process.env['PATH'] ?? '')
      .split(delimiter)
      .flatMap((folder) => NAMES.map((name) => join(folder, name)))
      .find(existsSync)
  const ignoreDefaultArgs = (await hasMemoryToShare()) ? ['--disable-dev-shm-usage'] : []
  if (own) return { executablePath: own, env, args, ignoreDefaultArgs }

  const { version }: { version: string } = JSON.parse(
    await readFile('node_modules/@sparticuz/chromium/package.json', 'utf8'),
  )
  const home = resolve('node_modules/.cache', `chromium-${version}`)
  if (!existsSync(home)) await unpack(home)
  return {
    executablePath: join(home, 'chromium'),
    // The machine's own libraries first: the carried ones only fill gaps.
    env: {
      ...env,
      FONTCONFIG_FILE: await fontSettings(home),
      LD_LIBRARY_PATH: [env['LD_LIBRARY_PATH'], join(home, 'al2023', 'lib')].filter(Boolean).join(':'),
    },
    args,
    ignoreDefaultArgs,
  }
}

/** The browser's processes hand each answer on in 2 MB of it. A container may have little, and then files take longer. */
async function hasMemoryToShare(): Promise<boolean> {
  const memory = await statfs('/dev/shm').catch(() => undefined)
  return memory !== undefined && memory.bavail * memory.bsize > 4e9
}

/** The carried settings look in one folder, and without any font the browser exits. Far Eastern ones come from packages. */
async function fontSettings(home: string): Promise<string> {
  const cjk = ['sc', 'kr'].map((name) =>
    resolve(`node_modules/@expo-google-fonts/noto-sans-${name}/400Regular`),
  )
  const folders = [join(home, 'fonts'), '/usr/share/fonts', ...cjk].map((folder) => `<dir>${folder}</dir>`)
  const file = join(home, 'font-folders.conf')
  const draft = `${file}.${crypto.randomUUID()}` // several browsers may start at once
  await writeFile(
    draft,
    `<fontconfig>${folders.join('')}<cachedir>${home}/font-cache</cachedir></fontconfig>`,
  )
  await rename(draft, file)
  return file
}

/** The package unpacks into the folder for temporary files and takes any file called chromium there for its own. */
async function unpack(home: string): Promise<void> {
  await mkdir(resolve(home, '..'), { recursive: true })
  const draft = await mkdtemp(`${home}-`)
  const before = {
    TMPDIR: process.env['TMPDIR'],
    AWS_LAMBDA_JS_RUNTIME: process.env['AWS_LAMBDA_JS_RUNTIME'],
    LD_LIBRARY_PATH: process.env['LD_LIBRARY_PATH'],
    FONTCONFIG_PATH: process.env['FONTCONFIG_PATH'],
  }
  process.env['TMPDIR'] = draft
  process.env['AWS_LAMBDA_JS_RUNTIME'] = 'nodejs20.x' // makes it unpack al2023.tar.br too
  try {
    const { default: carried } = await import('@sparticuz/chromium')
    await carried.executablePath()
    await rename(draft, home).catch((error: unknown) => {
      if (!existsSync(home)) throw error
    })
  } finally {
    for (const [name, value] of Object.entries(before)) {
      if (value === undefined) delete process.env[name]
      else process.env[name] = value
    }
    await rm(draft, { recursive: true, force: true })
  }
}
