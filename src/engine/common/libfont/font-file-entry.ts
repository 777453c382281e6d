import { decodeBase64 } from '../base/base64'
import { c_oZylError } from '../base/constants/error-ids'
import { FetchError, platform } from '../base/platform'
import { onResetEngine } from '../base/reset-engine'
import { FontData, ModuleFace } from './font-engine/font-module'
import { FontLoadStatus } from './font-types'
import { fontSettings } from './font-settings'
import { raiseFontsVersion } from './fonts-version'

const maxAttempts = 3
/** Number of bytes at the start of a served file that are encoded with the font key. */
const mixedLength = 32

/** Files that were given up because there was no connection. */
const unansweredFiles = new Set<FontFileEntry>()

onResetEngine(() => unansweredFiles.clear())

/**
 * Gives files that couldn't be loaded without a connection all their attempts again. Must be called when the connection
 * is back.
 */
export function retryUnansweredFiles(): void {
  if (unansweredFiles.size === 0) return
  for (const file of unansweredFiles) file.allowRetry()
  unansweredFiles.clear()
  raiseFontsVersion()
  fontSettings.refreshView()
}

/**
 * Font file. It is loaded when one of its faces is first needed. A served file is then kept as long as the page exists,
 * an embedded one until the fonts of another document are registered.
 */
export class FontFileEntry {
  readonly id: string
  status: FontLoadStatus = FontLoadStatus.NotLoaded
  /** Content of the file. Defined as soon as the status is `Loaded`. */
  stream: FontStream | undefined
  private readonly readEmbedded: (() => Uint8Array | undefined) | undefined
  private failedAttempts = 0
  private waiting: (() => void)[] = []

  /** `readEmbedded` returns the bytes of a font that is embedded in the document. Such a file is never fetched. */
  constructor(id: string, readEmbedded?: () => Uint8Array | undefined) {
    this.id = id
    this.readEmbedded = readEmbedded
  }

  /** Whether all attempts to load the file have failed. */
  get isGivenUp(): boolean {
    return this.failedAttempts >= maxAttempts
  }

  /**
   * Starts an attempt to load the file, unless it is loaded, loading or given up. Returns false if an attempt was
   * started. `onEnd` is called when the current attempt has ended, with or without success, and never if the file was
   * already loaded or given up.
   */
  loadFile(onEnd?: () => void): boolean {
    if (this.status === FontLoadStatus.Loaded || this.isGivenUp) return true
    if (onEnd) this.waiting.push(onEnd)
    if (this.status === FontLoadStatus.Loading) return true
    this.status = FontLoadStatus.Loading
    const readFile = this.fileReader
    if (readFile) this.endAttempt(readFile(this.id))
    else this.requestFile()
    return false
  }

  /** Reads the bytes of the file for code that draws text on its own. They aren't kept. */
  async readBytes(): Promise<Uint8Array | undefined> {
    const readFile = this.fileReader
    return readFile ? readFile(this.id) : fetchFontFile(this.id)
  }

  /** Function that reads the file synchronously, or undefined if the file has to be fetched. */
  private get fileReader(): ((id: string) => Uint8Array | undefined) | undefined {
    return this.readEmbedded ?? fontSettings.readFile ?? desktopFileReader()
  }

  /** Resets the failed attempts, so that the file can be loaded again. */
  allowRetry(): void {
    this.failedAttempts = 0
    this.status = FontLoadStatus.NotLoaded
  }

  private requestFile(): void {
    fetchFontFile(this.id).then(
      bytes => this.endAttempt(bytes),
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
      // If there are no bytes, the document hasn't been read far enough yet, and another family is used for now. Bytes
      // that aren't a font will never become one.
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

async function fetchFontFile(id: string): Promise<Uint8Array> {
  const bytes = await platform.fetchBytes(`${fontSettings.folder}${encodeURIComponent(id)}.json`)
  for (let i = 0; i < Math.min(mixedLength, bytes.length); i++) bytes[i]! ^= fontSettings.key[i % 16]!
  return bytes
}

/**
 * Object that a desktop host adds to the page. It stores a font file as base64 in a global variable with the name of
 * the file.
 */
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

/** Bytes of a font file, with the faces that were opened from it. */
class FontStream {
  private readonly data: FontData
  private readonly faces = new Map<number, ModuleFace | undefined>()

  private constructor(data: FontData) {
    this.data = data
  }

  /** Opens a font file. Returns undefined if the bytes aren't a font. */
  static open(bytes: Uint8Array): FontStream | undefined {
    const stream = new FontStream(new FontData(bytes))
    return stream.face(0) && stream
  }

  /** Returns a face of the file, or undefined if the file has none with this index. */
  face(index: number): ModuleFace | undefined {
    if (!this.faces.has(index)) this.faces.set(index, ModuleFace.open(this.data, index))
    return this.faces.get(index)
  }
}
