import { BlackWhiteMode } from '../../common/base/constants/drawing-codes'
import type { IsTarget } from '../../common/base/history/zyl-dfh'
import type { RegisteredObject } from '../../common/base/object-registry'
import { recordedFields } from '../../common/base/records/recorded-fields'
import { bool, enumeration, nested, record, reference, string } from '../../common/base/records/records'
import { CColorMapping } from '../../common/drawing/format/color-mapping'
import { CFillSpec } from '../../common/drawing/format/fills'
import { CStyleRef } from '../../common/drawing/format/shape-styles'
import { CDrawingTheme } from '../../common/drawing/format/theme'
import { CTextListStyle } from '../../word/text/styles/text-list-style'
import type { NotesMaster, NotesPage } from './notes-page'
import { SlideLayoutType } from './slide-codes'
import { SlideDFH } from './slide-dfh'
import type { SlideLayout } from './slide-layout'
import type { SlidePage } from './slide-page'
import { slideTiming } from './slide-timing'
import { CZylSlideTransition } from './slide-transition'

/** The background of a page: a fill, or a background fill of the theme in a colour. */
export class CSlideBackground extends record({
  bwMode: enumeration(BlackWhiteMode),
  bgPr: nested(CFillSpec),
  bgRef: nested(CStyleRef),
}) {}

/**
 * Whether new slides get the date, footer, header and slide number. They do unless the value is false. If neither the
 * layout nor its master has this record, they get none of the four.
 */
export class CHeaderFooter extends record({ dt: bool, ftr: bool, hdr: bool, sldNum: bool }) {}

const listStyle = nested(CTextListStyle)

/** Text styles for the slides of a master. */
export class CTextStyles extends record({ titleStyle: listStyle, bodyStyle: listStyle, otherStyle: listStyle }) {}

const isTheme = (object: RegisteredObject): object is CDrawingTheme => object instanceof CDrawingTheme
const isOfKind = (object: RegisteredObject, kind: SlidePage['drawingParentKind']): boolean =>
  'drawingParentKind' in object && object.drawingParentKind === kind
const isLayout = (object: RegisteredObject): object is SlideLayout => isOfKind(object, 'layout')
const isNotesPage = (object: RegisteredObject): object is NotesPage => isOfKind(object, 'notes')
const isNotesMaster = (object: RegisteredObject): object is NotesMaster => isOfKind(object, 'notesMaster')

/** Properties of a page of any kind. All kinds share one record, because fields that are not set cost nothing. */
export class CSlidePageProps extends record({
  name: string,
  background: nested(CSlideBackground),
  /** Colour mapping, which every master has. That of a slide or layout replaces that of its layout or master. */
  clrMap: nested(CColorMapping),
  /** Whether the drawings of the layout and master are shown too. Their placeholders never are. */
  showMasterSp: bool.default(true),
  showMasterPhAnim: bool.default(false),
  transition: nested(CZylSlideTransition),
  timing: slideTiming,

  // Slides

  layout: reference(isLayout),
  notes: reference(isNotesPage),
  /** Whether the slide show contains the slide. */
  show: bool.default(true),

  // Layouts

  type: enumeration(SlideLayoutType),
  /** Name by which a matching layout is found when a slide gets another master. */
  matchingName: string,
  userDrawn: bool.default(true),

  // Masters, and in part layouts

  theme: reference(isTheme),
  hf: nested(CHeaderFooter),
  txStyles: nested(CTextStyles),
  /** Whether the page is kept when no slide uses it any more. */
  preserve: bool.default(false),

  // Notes

  notesMaster: reference(isNotesMaster),
  notesStyle: listStyle,
}) {}

const isTarget: IsTarget = object => 'changedDrawings' in object

const look = (page: SlidePage): void => page.onLookChanged()
const content = (page: SlidePage): void => page.onContentChanged()

/** Setters for the properties of pages, with undo: `pageFields.background.set(slide, …)`. */
export const pageFields = recordedFields(
  CSlidePageProps,
  {
    isTarget,
    get: (page: SlidePage) => page.props,
    put(page, props: Readonly<CSlidePageProps>) {
      page.props = props
    },
    after: look,
  },
  {
    name: SlideDFH.Name,
    background: [SlideDFH.Background, content],
    clrMap: [SlideDFH.ColorMap, content],
    showMasterSp: SlideDFH.ShowMasterShapes,
    showMasterPhAnim: SlideDFH.ShowMasterAnimations,
    transition: SlideDFH.Transition,
    timing: SlideDFH.Timing,
    layout: [SlideDFH.LayoutOfSlide, content],
    notes: [SlideDFH.Notes, page => page.onNotesReplaced?.()],
    show: SlideDFH.Show,
    type: SlideDFH.LayoutType,
    matchingName: SlideDFH.MatchingName,
    userDrawn: SlideDFH.UserDrawn,
    theme: [SlideDFH.Theme, content],
    hf: SlideDFH.HeaderFooter,
    txStyles: [SlideDFH.TextStyles, content],
    preserve: SlideDFH.Preserve,
    notesMaster: [SlideDFH.MasterOfNotes, content],
    notesStyle: [SlideDFH.NotesStyle, content],
  },
)
