/** Editor for the headers and footers of a sheet. It has six sections and shows one kind of page at a time. */
import { c_oZylError, type ErrorId } from '../../../common/base/constants/error-ids'
import { platform, sizeCanvas } from '../../../common/base/platform'
import { ActionDescription } from '../../../common/base/history/zyl-dfh'
import { imageLoader } from '../../../common/images/image-loader'
import { bringPictures } from '../../../common/page/picture-upload'
import { VerticalAlign } from '../../format/cell-alignment'
import { DefaultStyles } from '../../format/style-cache'
import {
  findHeaderFooterPicture,
  HeaderFooterPicture,
  setHeaderFooterPicture,
} from '../../model/page/header-footer-pictures'
import { HeaderFooterRecord } from '../../model/page/header-footer-record'
import {
  type HeaderFooterSections,
  headerFooterText,
  parseHeaderFooter,
  type PortionKind,
  type SectionPlace,
} from '../../model/page/header-footer-text'
import { setHeaderFooter } from '../../model/page/page-changes'
import type { Worksheet } from '../../model/worksheet'
import type { BookView } from '../book/book-view'
import { closeCellEditor } from '../book/cell-editing'
import { CellTextEditor } from '../cell-editor/cell-text-editor'
import { insertText } from '../cell-editor/editor-text'
import { placeAtPoint } from '../cell-editor/editor-pointer'
import type { StyledRun } from '../cell-editor/editor-runs'
import { CellTextLayout } from '../text/cell-text-layout'
import { ContextUnit, DrawingContext } from '../text/drawing-context'
import { drawText } from '../text/text-painter'
import { fieldCode } from './header-footer-fields'
import type { HeaderFooterPreset } from './header-footer-presets'
import { paperRoom } from './print-layout'
import { portionsOfText, runsOfSection, sectionOfRuns } from './shown-header-text'

type PageKind = 'odd' | 'even' | 'first'
type Band = 'Header' | 'Footer'

const places: readonly SectionPlace[] = ['left', 'center', 'right']
const bands: readonly Band[] = ['Header', 'Footer']

const headerFooterFlags = ['alignWithMargins', 'differentFirst', 'differentOddEven', 'scaleWithDoc'] as const

/** Largest number of characters in a header or footer. Files don't allow more. */
const longestText = 255
/** Smallest height of a section, in layout pixels. */
const lowestSection = 90

/** One of the six sections on the editor's page. */
interface SectionPlaceOnPage {
  readonly element: HTMLElement
  readonly canvas: HTMLCanvasElement
  readonly context: DrawingContext
  readonly editor: CellTextEditor
  readonly band: Band
  readonly place: SectionPlace
}

export class PageHeaderFooterEditor {
  readonly sheet: Worksheet
  /** Layout options of headers and footers. They are saved when the editor closes. */
  readonly flags: Pick<HeaderFooterRecord, (typeof headerFooterFlags)[number]>
  pageKind: PageKind = 'odd'
  private readonly view: BookView
  private readonly sections: readonly SectionPlaceOnPage[]
  private readonly cellEditor: CellTextEditor
  /** The texts that have been shown so far, by their names in the record, such as "oddHeader". */
  private readonly texts = new Map<`${PageKind}${Band}`, HeaderFooterSections>()
  /** Ids of the pictures chosen while the editor is open, by section, such as "oddHeader left". */
  private readonly pictures = new Map<string, string>()
  private current: SectionPlaceOnPage | undefined

  /**
   * `elements` are those of the left, middle and right section of the header, then those of the footer. Their CSS
   * position must not be `static`.
   */
  constructor(view: BookView, elements: readonly HTMLElement[]) {
    this.view = view
    this.sheet = view.activeSheetView.model
    this.cellEditor = view.cellEditor
    const { alignWithMargins, differentFirst, differentOddEven, scaleWithDoc } = this.sheet.headerFooter
    this.flags = { alignWithMargins, differentFirst, differentOddEven, scaleWithDoc }
    this.sections = elements.map((element, index) => {
      const canvas = element.ownerDocument.createElement('canvas')
      element.append(canvas)
      return {
        element,
        canvas,
        band: bands[Math.floor(index / places.length)]!,
        place: places[index % places.length]!,
        context: new DrawingContext({ units: ContextUnit.Pixels, font: view.defaultFont }),
        editor: new CellTextEditor(view, element),
      }
    })
    this.showPage('odd')
  }

  /** Shows the header and footer of another kind of page. */
  showPage(kind: PageKind): void {
    this.closeTextEditor()
    this.pageKind = kind
    this.sections.forEach(section => this.redrawSection(section))
  }

  private textsOf(band: Band): HeaderFooterSections {
    const name = `${this.pageKind}${band}` as const
    let sections = this.texts.get(name)
    if (!sections) this.texts.set(name, (sections = parseHeaderFooter(this.sheet.headerFooter[name] ?? '')))
    return sections
  }

  private setRuns({ band, place }: SectionPlaceOnPage, runs: readonly StyledRun[]): void {
    this.texts.set(`${this.pageKind}${band}`, { ...this.textsOf(band), [place]: sectionOfRuns(runs) })
  }

  private redrawSection({ element, canvas, context, band, place }: SectionPlaceOnPage): void {
    const { clientWidth: width } = element
    const { pixelRatio } = platform.screen
    const layout = new CellTextLayout(context, () => this.sheet.workbook.theme)
    const draw = (height: number): number => {
      sizeCanvas(canvas, width, height)
      context.setCanvas(canvas)
      context.setFillColor(0xffffff)
      context.fillRect(0, 0, context.width, context.height)
      const padding = this.view.cellPadding
      const runs = runsOfSection(this.textsOf(band)[place])
      const metrics = layout.measureText(runs, { wraps: true, align: place }, width - 2 * padding)
      drawText(layout, padding * pixelRatio, 0, (width - 2 * padding) * pixelRatio)
      return metrics.height / pixelRatio
    }
    const shown = Math.max(lowestSection, element.clientHeight)
    const needed = draw(shown)
    if (needed > shown) draw(needed)
  }

  // Editing

  /**
   * Starts to edit a section, given by its index in the list of elements. The caret goes to `point`, in layout pixels
   * of the element.
   */
  editSection(index: number, point?: { readonly x: number; readonly y: number }): void {
    const section = this.sections[index]
    if (!section || !this.view.editor.permits('edit')) return
    if (section !== this.current) {
      this.closeTextEditor()
      this.openEditor(section)
    }
    const { pixelRatio } = platform.screen
    const { editor } = section
    if (point) editor.moveTo(placeAtPoint(editor, { x: point.x * pixelRatio, y: point.y * pixelRatio }))
    this.view.textInput?.showKeyboard()
  }

  private openEditor(section: SectionPlaceOnPage): void {
    const { view } = this
    const { editor, element, band, place } = section
    const { pixelRatio } = platform.screen
    const [right, bottom] = [
      element.clientWidth * pixelRatio,
      Math.max(lowestSection, element.clientHeight) * pixelRatio,
    ]
    const box = { left: 0, top: 0, right, bottom }
    this.current = section
    view.cellEditor = editor
    editor.isFormulaSuppressed = true
    editor.open({
      runs: runsOfSection(this.textsOf(band)[place]),
      font: DefaultStyles.font,
      flags: { wraps: true, align: place },
      verticalAlign: VerticalAlign.top,
      background: 0xffffff,
      textColor: 0,
      cell: undefined,
      isPercentPending: false,
      edit: {},
      getGeometry: () => ({ ...box, lefts: [], rights: [], bottoms: [], clip: box }),
      keep: runs => this.setRuns(section, runs),
      closed: () => {
        this.current = undefined
        view.cellEditor = this.cellEditor
        this.redrawSection(section)
      },
    })
  }

  /** Closes the section's text editor and keeps what was typed. */
  private closeTextEditor(): void {
    if (this.current) closeCellEditor(this.view)
  }

  /** Inserts a field into the section that is being edited. */
  insertField(kind: PortionKind): void {
    if (this.current) insertText(this.current.editor, fieldCode(kind))
  }

  /**
   * Lets the user choose a picture for the edited section. A section has one picture, which is replaced only after a
   * question. If its field was deleted from the text, the field is inserted again instead. Must be called in the
   * handler of a tap, because the user chooses a file.
   */
  insertPicture(): void {
    const { current, view, sheet, pictures } = this
    if (!current) return
    const section = `${this.pageKind}${current.band} ${current.place}`
    const choose = (isNew: boolean): void => {
      void bringPictures(view.editor, ([id]) => {
        if (id === undefined) return
        pictures.set(section, id)
        if (isNew && this.current === current) this.insertField('picture')
      })
    }
    if (!pictures.has(section) && !findHeaderFooterPicture(sheet, section)) choose(true)
    else if (!current.editor.text.includes(fieldCode('picture'))) this.insertField('picture')
    else view.bus.trigger('zyl_onConfirmAction', 'ReplacePictureConfirm', isConfirmed => isConfirmed && choose(false))
  }

  setPreset(band: Band, preset: HeaderFooterPreset): void {
    this.closeTextEditor()
    const [left, center, right] = preset.map(text => ({ portions: portionsOfText(text) }))
    this.texts.set(`${this.pageKind}${band}`, { left: left!, center: center!, right: right! })
    this.sections.forEach(section => this.redrawSection(section))
  }

  // Closing

  /** Closes the editor. Returns an error, and leaves the editor open, if a text is too long to be saved. */
  close(saves: boolean): ErrorId | undefined {
    const { view, sheet } = this
    this.closeTextEditor()
    const isSaved = saves && !view.coEditing.isGloballyLocked && view.editor.permits('edit')
    const texts = [...this.texts].map(([name, sections]) => [name, headerFooterText(sections)] as const)
    if (isSaved && texts.some(([, text]) => text.length > longestText)) return c_oZylError.ID.HeaderFooterLengthError
    for (const { canvas, editor } of this.sections) {
      canvas.remove()
      editor.elements?.remove()
    }
    if (!isSaved) return undefined
    const changed = texts.filter(([name, text]) => text !== (sheet.headerFooter[name] ?? ''))
    view.coEditing.lock([{ sheetId: sheet.id, objectId: 'headerFooter' }], isGranted => {
      if (!isGranted) return view.editor.reportError(c_oZylError.ID.LockRefusedError)
      sheet.workbook.history.runAction(ActionDescription.Unnamed, () => {
        setHeaderFooter(sheet, new HeaderFooterRecord({ ...this.flags, ...Object.fromEntries(changed) }))
        this.savePictures()
      })
    })
    return undefined
  }

  /** Saves the chosen pictures and removes those that no text contains any more. */
  private savePictures(): void {
    const { sheet, texts, pictures } = this
    for (const [name, sections] of texts) {
      for (const place of places) {
        const section = `${name} ${place}`
        const isUsed = sections[place].portions.some(({ kind }) => kind === 'picture')
        const image = pictures.get(section)
        if (!isUsed) setHeaderFooterPicture(sheet, section, undefined)
        else if (image !== undefined) setHeaderFooterPicture(sheet, section, pictureOf(sheet, section, image))
      }
    }
  }
}

/**
 * Creates a picture in its natural size, or smaller if it is wider than a third of the space between the page margins.
 */
function pictureOf({ pageOptions }: Worksheet, section: string, image: string): HeaderFooterPicture {
  const { width, height } = imageLoader.getNaturalSize(image) ?? { width: unknownSize, height: unknownSize }
  const scale = Math.min(1, paperRoom(pageOptions).roomWidth / places.length / width)
  return new HeaderFooterPicture({ section, image, width: width * scale, height: height * scale })
}

/** Width and height of a picture that has no size of its own, in millimetres. */
const unknownSize = 15
