import { decodeBase64 } from '../base/base64'
import { c_oZylError } from '../base/constants/error-ids'
import { FetchError, platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { FontData, ModuleFace } from './font-engine/font-module'
import { FontLoadStatus } from './font-types'
import { fontSettings } from './font-settings'
import { raiseFontsVersion } from './fonts-version'

const maxAttempts = 3
/** So many bytes at the head of a served file are mixed with the font key. */
const mixedLength = 32

/** Given up while there was no connection. */
const unansweredFiles = new Set<FontFileEntry>()

onResetEngine(() => unansweredFiles.clear())

/** To be called when the connection is back: the files that got no answer have all their attempts again. */
export function retryUnansweredFiles(): void {
  if (unansweredFiles.size === 0) return
  for (const file of unansweredFiles) file.startAnew()
  unansweredFiles.clear()
  raiseFontsVersion()
  fontSettings.refreshView()
}

/** One font file: it is fetched when a face of it is first needed, and then kept as long as the page lives. */
export class FontFileEntry {
  readonly id: string
  status: FontLoadStatus = FontLoadStatus.NotLoaded
  /** Present as soon as the status is `Loaded`. */
  stream: FontStream | undefined
  private readonly readEmbedded: (() => Uint8Array | undefined) | undefined
  private failedAttempts = 0
  private waiting: (() => void)[] = []

  /** `readEmbedded` gives the bytes of a font that the document carries; such a file is never fetched. */
  constructor(id: string, readEmbedded?: () => Uint8Array | undefined) {
    this.id = id
    this.readEmbedded = readEmbedded
  }

  /** The attempts that it gets have failed; there will be no other. */
  get isGivenUp(): boolean {
    return this.failedAttempts >= maxAttempts
  }

  /**
   * Makes one attempt to load the file, unless it is there, under way or given up. Answers whether there was nothing to
   * start. `onEnd` is called when the attempt under way has ended, well or not.
   */
  loadFile(onEnd?: () => void): boolean {
    if (this.status === FontLoadStatus.Loaded || this.isGivenUp) return true
    if (onEnd) this.waiting.push(onEnd)
    if (this.status === FontLoadStatus.Loading) return true
    this.status = FontLoadStatus.Loading
    const readFile = this.readEmbedded ?? fontSettings.readFile ?? desktopFileReader()
    if (readFile) this.endAttempt(readFile(this.id))
    else this.requestFile()
    return false
  }

  /** Forgets the failed attempts. */
  startAnew(): void {
    this.failedAttempts = 0
    this.status = FontLoadStatus.NotLoaded
  }

  private requestFile(): void {
    platform.fetchBytes(`${fontSettings.folder}${encodeURIComponent(this.id)}.json`).then(
      bytes => {
        for (let i = 0; i < Math.min(mixedLength, bytes.length); i++) bytes[i]! ^= fontSettings.key[i % 16]!
        this.endAttempt(bytes)
      },
      (error: unknown) => {
        this.endAttempt(undefined)
        if (this.isGivenUp && error instanceof FetchError && error.status === 0) unansweredFiles.add(this)
      },
    )
  }

  private endAttempt(bytes: Uint8Array | undefined): void {
    this.stream = bytes && FontStream.open(bytes)
    if (this.stream) {
      this.status = FontLoadStatus.Loaded
      raiseFontsVersion()
    } else if (this.readEmbedded) {
      // The family of the plain name serves until the document has come so far; bytes that are no font stay what they are.
      if (bytes) this.giveUp()
      else this.status = FontLoadStatus.NotLoaded
    } else if (++this.failedAttempts < maxAttempts) {
      this.status = FontLoadStatus.NotLoaded
    } else {
      this.giveUp()
      fontSettings.reportError(c_oZylError.ID.FontFileGivenUpError, c_oZylError.Level.Ordinary)
    }
    const waiting = this.waiting
    this.waiting = []
    for (const callback of waiting) callback()
  }

  private giveUp(): void {
    this.failedAttempts = maxAttempts
    raiseFontsVersion()
  }
}

/** The object that a desktop host puts into the page; it leaves the file as base64 in a global of the file's name. */
interface DesktopHost {
  LoadFontBase64(id: string): void
}

function desktopFileReader(): ((id: string) => Uint8Array | undefined) | undefined {
  const page = globalThis as typeof globalThis & { ZylDesktopEditor?: Partial<DesktopHost> } & Record<string, unknown>
  const host = page.ZylDesktopEditor
  if (!host?.LoadFontBase64) return undefined
  return id => {
    host.LoadFontBase64!(id)
    const text = page[id]
    delete page[id]
    return typeof text === 'string' ? decodeBase64(text) : undefined
  }
}

/** The bytes of a font file with the faces that were opened from it. */
class FontStream {
  private readonly data: FontData
  private readonly faces = new Map<number, ModuleFace | undefined>()

  private constructor(data: FontData) {
    this.data = data
  }

  /** Undefined when the bytes are no font. */
  static open(bytes: Uint8Array): FontStream | undefined {
    const stream = new FontStream(new FontData(bytes))
    return stream.face(0) && stream
  }

  /** Undefined when the file has no face of that index. */
  face(index: number): ModuleFace | undefined {
    if (!this.faces.has(index)) this.faces.set(index, ModuleFace.open(this.data, index))
    return this.faces.get(index)
  }
}
