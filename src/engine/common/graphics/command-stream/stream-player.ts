import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { lazy } from '../../base/lazy'
import type { RendererBase } from '../renderer-base'
import { metafileCommands, type CommandHandlers, type CommandName, type DocumentStrings } from './metafile-commands'
import { PagePlayer } from './page-player'

/** Thrown if a stream is damaged or contains unknown commands. */
export class StreamError extends Error {
  override readonly name = 'StreamError'
}

const namesByCode = lazy(
  () => new Map(Object.entries(metafileCommands).map(([name, { code }]) => [code, name as CommandName] as const)),
)

/**
 * Draws the pages of a stream that `DocumentRenderer` has written, one after the other. The stream can come from
 * another program: a damaged page ends with a `StreamError`, and everything drawn before remains.
 */
export class StreamPlayer {
  /** Texts that describe the document, as far as the stream has been read. */
  strings: DocumentStrings = {}
  private readonly reader: BinaryStreamReader
  private isInPage = false

  constructor(bytes: Uint8Array) {
    this.reader = new BinaryStreamReader(bytes)
  }

  /** Returns the size, in mm, of the next page, which `play` then draws. Returns undefined after the last page. */
  nextPage(): { readonly width: number; readonly height: number } | undefined {
    if (this.isInPage) this.runPage({})
    const size = { width: 0, height: 0 }
    let isComplete = false
    const handlers: CommandHandlers = {
      documentStrings: strings => (this.strings = strings),
      pageStart: () => (this.isInPage = true),
      pageWidth: width => (size.width = width),
      pageHeight: height => {
        size.height = height
        isComplete = true
      },
    }
    while (!isComplete) if (!this.runCommand(handlers)) return undefined
    return size
  }

  /**
   * Draws the current page. Does nothing if there is none, or if it has already been drawn. `pixel` is the size of the
   * renderer's pixels in mm. If it is given, rectangles are aligned to whole pixels, so that there is no gap between
   * neighbours.
   */
  play(renderer: RendererBase, pixel?: number): void {
    if (!this.isInPage) return
    renderer.saveState()
    try {
      renderer.setIntegerGrid(false)
      renderer.saveState()
      try {
        this.runPage(new PagePlayer(renderer, pixel))
      } finally {
        renderer.restoreState()
      }
    } finally {
      renderer.restoreState()
    }
  }

  private runPage(handlers: CommandHandlers): void {
    while (this.isInPage) {
      if (!this.runCommand(handlers)) throw new StreamError('The stream ends within a page')
    }
  }

  /** Runs the next command. Returns false at the end of the stream. */
  private runCommand(handlers: CommandHandlers): boolean {
    const { reader } = this
    if (reader.bytesLeft === 0) return false
    const code = reader.readByte()
    const name = namesByCode().get(code)
    const args = name && metafileCommands[name].read(reader)
    if (!args || reader.damaged) {
      reader.seek(reader.size)
      this.isInPage = false
      throw new StreamError(name ? `The command ${code} is damaged` : `There is no command ${code}`)
    }
    if (name === 'pageEnd') this.isInPage = false
    const handler = handlers[name]
    if (handler) Reflect.apply(handler, handlers, args)
    return true
  }
}
