/**
 * Loads the scripts of an application: those that the page needs at its start, and later those of other screens.
 * Browsers refuse to load module scripts from disk. So the build converts each module to a classic script that passes
 * its code to this one. Here the parts are treated in the same way as modules in a browser: each runs once, after the
 * parts that it needs.
 */
import { UNREPORTED } from './script-error-watch'

type Exports = Readonly<Record<string, unknown>>

/** Code of a part. It receives the part itself and the parts that it needs. */
type Code = (part: Part, ...needed: readonly Part[]) => Promise<void>

/**
 * Type of the script elements that browsers ignore. Their scripts are loaded when they are needed, or after the
 * document was opened.
 */
const LATER = 'later'

/** Code of each part, by the address of its script. */
const codes = new Map<string, { readonly needed: readonly string[]; readonly run: Code }>()
const running = new Map<string, Promise<Part>>()
/** Path of the part that starts the page. */
let startPath = ''
/**
 * Whether a document has been opened. The page is then no longer reloaded, because the user may have changed something.
 */
let hasDocument = false
/** Script elements that failed to load, or that loaded something else, such as the sign-in page of a network. */
const failed = new WeakSet<HTMLScriptElement>()
for (const event of ['load', 'error']) {
  const onEnd = ({ target }: Event) => {
    if (target instanceof HTMLScriptElement && !codes.has(addressOf(target))) failed.add(target)
  }
  // Scripts can finish before any code waits for them.
  document.addEventListener(event, onEnd, true)
}

/**
 * Thrown if a script can't be loaded. Unlike code that contains an error, such a script may load at the next attempt.
 */
class LostScript extends Error {}

/** A part of the application. Its methods are called by code that the build adds to each part. */
class Part {
  /** Replacement for `import.meta`. */
  readonly meta: { readonly url: string }
  exports: Exports = {}
  private readExports: (() => Exports) | undefined
  private readonly receivers: ((exports: Exports) => void)[] = []

  constructor(url: string) {
    this.meta = { url }
  }

  publish(readExports: () => Exports): void {
    this.readExports = readExports
    this.exports = readExports()
  }

  /** Passes the exports to another part, now and after each change. */
  copy(receive: (exports: Exports) => void): void {
    receive(this.exports)
    this.receivers.push(receive)
  }

  /** Assigned by the part's code whenever an exported variable changes. */
  set changed(_value: unknown) {
    if (!this.readExports) return
    this.exports = this.readExports()
    for (const receive of this.receivers) receive(this.exports)
  }

  async import(path: string): Promise<Exports> {
    try {
      return (await runPart(new URL(path, this.meta.url).href)).exports
    } catch (error) {
      if (error instanceof LostScript) scriptParts.onMissing?.()
      throw error
    }
  }
}

export const scriptParts = {
  /** Called when a part can't be loaded, in order to tell the user. The next attempt loads it again. */
  onMissing: undefined as (() => void) | undefined,

  /** Called by the script of each part. Names are relative to that script. */
  add(name: string, needed: readonly string[], run: Code): void {
    const address = new URL(name, (document.currentScript as HTMLScriptElement).src).href
    codes.set(address, { needed: needed.map(other => new URL(other, address).href), run })
  },

  /** Runs the part that starts the page. */
  start(path: string): void {
    startPath = path
    runPart(new URL(path, document.baseURI).href).catch((error: unknown) =>
      // Thrown outside of the promise, so that it counts as an error in the page's script.
      queueMicrotask(() => {
        throw error
      }),
    )
  },

  /**
   * Loads all other parts while the user reads. Then no tap has to wait for them, and all screens also work without a
   * network. This ends with the first part that can't be loaded, and returns false. The rest is loaded when it is
   * needed, or with the next call.
   */
  async fetchLater(): Promise<boolean> {
    hasDocument = true
    for (const { src } of document.querySelectorAll<HTMLScriptElement>(`script[type=${LATER}]`)) {
      await pageIsIdle()
      try {
        await fetchPart(src, { isAhead: true })
      } catch {
        return false
      }
    }
    await pageIsIdle()
    return true
  },
}

function pageIsIdle(): Promise<unknown> {
  return new Promise(resolve =>
    'requestIdleCallback' in window ? requestIdleCallback(resolve) : setTimeout(resolve, 100),
  )
}

function runPart(address: string): Promise<Part> {
  const begun = running.get(address)
  if (begun) return begun
  const part = begin()
  running.set(address, part)
  part.catch(error => error instanceof LostScript && running.delete(address))
  return part

  async function begin(): Promise<Part> {
    if (!codes.has(address)) await Promise.all(Array.from(withNeeded(address), each => fetchPart(each)))
    const { needed, run } = codes.get(address)!
    const started = new Part(address)
    await run(started, ...(await Promise.all(needed.map(runPart))))
    return started
  }
}

/**
 * Returns the addresses of a part and of all parts that it needs and that the page hasn't loaded at its start, so that
 * they can be loaded at the same time. Each script element lists the needed parts by their index among these elements.
 */
function withNeeded(address: string): ReadonlySet<string> {
  const elements = Array.from(document.querySelectorAll<HTMLScriptElement>(`script[type=${LATER}]`))
  const found = new Set([address])
  for (const each of found) {
    const indexes = elements.find(({ src }) => src === each)?.dataset['needed']?.match(/\d+/g) ?? []
    for (const index of indexes) found.add(elements[Number(index)]!.src)
  }
  return found
}

/**
 * Loads the script of a part, even if the page has already failed to load it. `isAhead` means that the part isn't
 * needed yet, so a failure isn't reported to the app.
 */
async function fetchPart(address: string, { isAhead = false } = {}): Promise<void> {
  if (codes.has(address)) return
  const attempts = Array.from(document.scripts).filter(script => script.type !== LATER && addressOf(script) === address)
  const underWay = attempts.find(script => !failed.has(script))
  if (underWay) {
    await ended(underWay)
    return fetchPart(address, { isAhead })
  }
  const script = document.createElement('script')
  if (isAhead) Object.assign(script, { [UNREPORTED]: true })
  // With the same address, the browser might return the same wrong content again.
  script.src = attempts.length > 0 ? `${address}?${attempts.length}` : address
  document.head.append(script)
  await ended(script)
  if (codes.has(address)) return
  if (!hasDocument && (await isOldPage())) {
    location.reload()
    await new Promise(() => {})
  }
  // Without a network, all scripts that are loading now will fail. One report is enough.
  if (!isAhead) for (const other of document.scripts) Object.assign(other, { [UNREPORTED]: true })
  throw new LostScript(`${address} did not load`)
}

const addressOf = ({ src }: HTMLScriptElement) => src.replace(/\?.*/, '')

/** Whether this page came from a cache and is outdated, because the page on the server starts with another script. */
async function isOldPage(): Promise<boolean> {
  try {
    const page = await (await fetch(location.href, { cache: 'reload' })).text()
    return page.includes('scriptParts.start(') && !page.includes(startPath)
  } catch {
    return false
  }
}

function ended(script: HTMLScriptElement): Promise<unknown> {
  return new Promise(resolve => {
    for (const event of ['load', 'error']) script.addEventListener(event, resolve)
  })
}
