import { platform } from '../../common/base/platform'
import type { EngineEvent, EngineEvents, EventRegistry } from '../../common/editor/event-registry'
import type { HyperlinkProps } from '../text/paragraph/interface-items'
import type { CParagraphProps } from '../text/props/paragraph-props'
import type { CRunProps } from '../text/props/run-props'
import type { CTableProps } from '../text/props/table-props'
import type { CSelectedObjectInfo } from '../../common/drawing/control/commands/interface-records'
import type { TextInterface } from '../text/text-interface'

declare module '../../common/editor/event-registry' {
  interface EngineEvents {
    zyl_onFontFamily: [font: { get_Name(): string }]
    /** Called with the font size of the text, in points. `size` is undefined if the text has several sizes. */
    zyl_onFontSize: [size: number | undefined]
    zyl_onBold: [isBold: boolean]
    zyl_onItalic: [isItalic: boolean]
    zyl_onUnderline: [isUnderline: boolean]
    zyl_onStrikeout: [isStrikeout: boolean]
    /**
     * Called with the properties of the selected text, or of the text at the cursor. Properties that differ are
     * undefined.
     */
    zyl_onTextProps: [props: Readonly<CRunProps>]
    zyl_onParagraphProps: [props: Readonly<CParagraphProps>]
    zyl_onTableProps: [props: Readonly<CTableProps>]
    zyl_onHyperlink: [link: HyperlinkProps]
    zyl_onSpelling: [word: string, suggestions: readonly string[]]
  }
}

/**
 * Raises events about the text at the cursor, at most once a frame. Except for `zyl_onFocusObject`, an event is raised
 * only if something has changed.
 */
export class TextEvents implements TextInterface {
  private readonly editor: EventRegistry
  /** Events that are raised in the next frame. An event is skipped if its `key` is the same as last time. */
  private readonly waiting = new Map<EngineEvent, { readonly key: unknown; readonly raise: () => void }>()
  /** Keys of the events that were raised last. */
  private readonly lastKeys = new Map<EngineEvent, unknown>()
  private isWaiting = false

  private readonly describe: () => readonly CSelectedObjectInfo[]

  constructor(editor: EventRegistry, describe: () => readonly CSelectedObjectInfo[]) {
    this.editor = editor
    this.describe = describe
  }

  private tell<Name extends EngineEvent>(name: Name, key: unknown, ...args: EngineEvents[Name]): void {
    this.wait(name, key, () => this.editor.raise(name, ...args))
  }

  private wait(name: EngineEvent, key: unknown, raise: () => void): void {
    this.waiting.set(name, { key, raise })
    if (this.isWaiting) return
    this.isWaiting = true
    platform.requestFrame(() => this.flush())
  }

  private flush(): void {
    this.isWaiting = false
    for (const [name, { key, raise }] of this.waiting) {
      if (this.lastKeys.has(name) && this.lastKeys.get(name) === key) continue
      this.lastKeys.set(name, key)
      raise()
    }
    this.waiting.clear()
  }

  onTextProps(props: Readonly<CRunProps>): void {
    const { Bold = false, Italic = false, Underline = false, Strikeout = false, FontSize: size, RFonts } = props
    const fontName = RFonts.Latin?.Name ?? ''
    this.tell('zyl_onFontFamily', fontName, { get_Name: () => fontName })
    this.tell('zyl_onFontSize', size, size)
    this.tell('zyl_onBold', Bold, Bold)
    this.tell('zyl_onItalic', Italic, Italic)
    this.tell('zyl_onUnderline', Underline, Underline)
    this.tell('zyl_onStrikeout', Strikeout, Strikeout)
    this.tell('zyl_onTextProps', JSON.stringify(props.toObject()), props)
  }

  onParagraphProps(props: Readonly<CParagraphProps>): void {
    this.tell('zyl_onParagraphProps', JSON.stringify(props.toObject()), props)
  }

  onTableProps(props: Readonly<CTableProps>): void {
    this.tell('zyl_onTableProps', JSON.stringify(props.toObject()), props)
  }

  onHyperlink(link: HyperlinkProps): void {
    this.tell('zyl_onHyperlink', link, link)
  }

  onSpelling(word: string, suggestions: readonly string[]): void {
    this.tell('zyl_onSpelling', word, word, suggestions)
  }

  /** Raises the event every time, because another selection can have the same description. */
  onPlaceChanged(): void {
    this.wait('zyl_onFocusObject', {}, () => this.editor.raise('zyl_onFocusObject', this.describe()))
  }
}
