/**
 * An application is several scripts: what its first picture needs, and what opens later. Browsers refuse module scripts
 * from disk, so the build turns each into a classic one that hands its code over here, and this does with these parts what
 * browsers do with modules: it runs each once, after those that it needs.
 */

type Exports = Readonly<Record<string, unknown>>

/** A part's code gets itself and the parts that it needs. */
type Code = (part: Part, ...needed: readonly Part[]) => Promise<void>

/** The type of the page's script elements that wait until the document stands. */
const LATER = 'later'

/** By the address that the part would have as a file of its own. */
const codes = new Map<string, { readonly needed: readonly string[]; readonly run: Code }>()
const running = new Map<string, Promise<Part>>()
/** Of the part that starts the page. */
let startPath = ''
/** From then on the user may have changed something, and the page stays. */
let hasDocument = false
/** Elements that failed, or brought something else, such as the sign-in page of a network. */
const failed = new WeakSet<HTMLScriptElement>()
for (const event of ['load', 'error']) {
  const onEnd = ({ target }: Event) => {
    if (target instanceof HTMLScriptElement && !codes.has(addressOf(target))) failed.add(target)
  }
  // They may end before anybody waits for them.
  document.addEventListener(event, onEnd, true)
}

/** Unlike an error in a part's own code, this may be over with the next attempt. */
class LostScript extends Error {}

/** What the build writes into a part's code calls these. */
class Part {
  /** Stands for `import.meta`. */
  readonly meta: { readonly url: string }
  exports: Exports = {}
  private readExports: (() => Exports) | undefined
  private readonly takers: ((exports: Exports) => void)[] = []

  constructor(url: string) {
    this.meta = { url }
  }

  publish(readExports: () => Exports): void {
    this.readExports = readExports
    this.exports = readExports()
  }

  /** Another part takes what it needs, now and after each change. */
  copy(take: (exports: Exports) => void): void {
    take(this.exports)
    this.takers.push(take)
  }

  /** Set with every new value of an exported variable. */
  set changed(_value: unknown) {
    if (!this.readExports) return
    this.exports = this.readExports()
    for (const take of this.takers) take(this.exports)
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
  /** Tells the user that something cannot open now. The next attempt fetches it again. */
  onMissing: undefined as (() => void) | undefined,

  /** Called by each part's script. Names are relative to it. */
  add(name: string, needed: readonly string[], run: Code): void {
    const address = new URL(name, (document.currentScript as HTMLScriptElement).src).href
    codes.set(address, { needed: needed.map(other => new URL(other, address).href), run })
  },

  /** Runs the part that starts the page. */
  start(path: string): void {
    startPath = path
    runPart(new URL(path, document.baseURI).href).catch((error: unknown) =>
      // It counts as an error of the page's script.
      queueMicrotask(() => {
        throw error
      }),
    )
  },

  /** Fetches the other parts while the user reads: no tap waits for them, and a page without a network has all its screens. */
  async fetchLater(): Promise<void> {
    hasDocument = true
    for (const { src } of document.querySelectorAll<HTMLScriptElement>(`script[type=${LATER}]`)) {
      await new Promise<unknown>(resolve =>
        'requestIdleCallback' in window ? requestIdleCallback(resolve) : setTimeout(resolve, 100),
      )
      // It is tried again when it is needed.
      await fetchPart(src).catch(() => {})
    }
  },
}

function runPart(address: string): Promise<Part> {
  const begun = running.get(address)
  if (begun) return begun
  const part = begin()
  running.set(address, part)
  part.catch(error => error instanceof LostScript && running.delete(address))
  return part

  async function begin(): Promise<Part> {
    if (!codes.has(address)) await Promise.all(Array.from(withNeeded(address), fetchPart))
    const { needed, run } = codes.get(address)!
    const started = new Part(address)
    await run(started, ...(await Promise.all(needed.map(runPart))))
    return started
  }
}

/**
 * A part and all late ones that it needs, so that they come together, and not each after the one that names it. The page's
 * elements tell them by their places in their row.
 */
function withNeeded(address: string): ReadonlySet<string> {
  const elements = Array.from(document.querySelectorAll<HTMLScriptElement>(`script[type=${LATER}]`))
  const found = new Set([address])
  for (const each of found) {
    const places = elements.find(({ src }) => src === each)?.dataset['needed']?.match(/\d+/g) ?? []
    for (const place of places) found.add(elements[Number(place)]!.src)
  }
  return found
}

/** What the page fetched in vain is fetched once more. */
async function fetchPart(address: string): Promise<void> {
  if (codes.has(address)) return
  const attempts = Array.from(document.scripts).filter(script => script.type !== LATER && addressOf(script) === address)
  const underWay = attempts.find(script => !failed.has(script))
  if (underWay) {
    await ended(underWay)
    return fetchPart(address)
  }
  const script = document.createElement('script')
  // Under the same address, the browser may give the same wrong answer again.
  script.src = attempts.length > 0 ? `${address}?${attempts.length}` : address
  document.head.append(script)
  await ended(script)
  if (codes.has(address)) return
  if (!hasDocument && (await isOldPage())) {
    location.reload()
    await new Promise(() => {})
  }
  throw new LostScript(`${address} did not load`)
}

const addressOf = ({ src }: HTMLScriptElement) => src.replace(/\?.*/, '')

/** Whether the page came from a cache, and its server has one that starts with another script by now. */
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
