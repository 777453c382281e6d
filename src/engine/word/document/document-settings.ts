import type { IsTarget } from '../../common/base/history/zyl-dfh'
import { recordedFields, recordedValue } from '../../common/base/records/recorded-fields'
import { bool, double, int32, nested, part, record, string } from '../../common/base/records/records'
import { bytes } from '../../common/drawing/format/bytes-kind'
import { CDocAppProps } from '../../common/drawing/format/document-properties'
import { CFillSpec } from '../../common/drawing/format/fills'
import { CMathSettings } from '../math/math-settings'
import { CDocColor } from '../text/props/doc-color'
import { CompatibilityMode, defaultTabInterval } from '../text/props/text-constants'
import type { Document } from './document'
import { DocumentDFH } from './document-dfh'

/** Layout rules of older versions, which a document can request one by one. */
export class CCompatibilityOptions extends record({
  balanceSingleByteDoubleByteWidth: bool.default(false),
  ulTrailSpace: bool.default(false),
  doNotExpandShiftReturn: bool.default(false),
  useFELayout: bool.default(false),
  splitPgBreakAndParaMark: bool.default(false),
}) {}

/** Settings of a whole document. */
export class DocumentSettings extends record({
  compatibilityMode: int32.default(CompatibilityMode.Newest),
  compatibility: part(CCompatibilityOptions),
  /** Whether left and right margins are swapped on every second page. */
  mirrorMargins: bool.default(false),
  gutterAtTop: bool.default(false),
  /** Whether pages with even numbers have their own headers and footers. */
  evenAndOddHeaders: bool.default(false),
  /** Distance between default tab stops, in mm. */
  defaultTab: double.default(defaultTabInterval),
  trackRevisions: bool.default(false),
  /** Colour of form fields. */
  color: nested(CDocColor),
  listSeparator: string,
  decimalSeparator: string,
  /** Settings of equations. Unset ones have default values. */
  math: nested(CMathSettings),
}) {}

/** Background of all pages. */
export class CDocumentBackground extends record({ Color: nested(CDocColor), Unifill: nested(CFillSpec) }) {}

const isTarget: IsTarget = object => 'isDocument' in object

/** Recorded setters for the settings of a document. */
export const settingFields = recordedFields(
  DocumentSettings,
  {
    isTarget,
    get: (document: Document): Readonly<DocumentSettings> => document.settings,
    put(document, settings: Readonly<DocumentSettings>) {
      document.settings = settings
    },
    after: document => document.markAllChanged(),
  },
  {
    compatibilityMode: DocumentDFH.CompatibilityMode,
    compatibility: DocumentDFH.CompatibilityOptions,
    mirrorMargins: DocumentDFH.MirrorMargins,
    gutterAtTop: DocumentDFH.GutterAtTop,
    evenAndOddHeaders: DocumentDFH.EvenAndOddHeaders,
    defaultTab: DocumentDFH.DefaultTab,
    trackRevisions: [DocumentDFH.TrackRevisions, document => document.updateTracking()],
    color: [DocumentDFH.Color, document => document.onLookChanged()],
    listSeparator: [DocumentDFH.ListSeparator, () => {}],
    decimalSeparator: [DocumentDFH.DecimalSeparator, () => {}],
    math: DocumentDFH.MathSettings,
  },
)

export const documentBackground = recordedValue(DocumentDFH.Background, nested(CDocumentBackground), {
  isTarget,
  get: (document: Document) => document.background,
  put(document, background: Readonly<CDocumentBackground> | undefined) {
    document.background = background
  },
  after: document => document.onLookChanged(),
})

export const customProperties = recordedValue(DocumentDFH.CustomProperties, bytes, {
  isTarget,
  get: (document: Document) => document.customProps,
  put(document, props) {
    document.customProps = props
  },
})

export const appProperties = recordedValue(DocumentDFH.AppProperties, nested(CDocAppProps), {
  isTarget,
  get: (document: Document) => document.appProps,
  put(document, props: Readonly<CDocAppProps> | undefined) {
    document.appProps = props ?? new CDocAppProps()
  },
})

/** Sets the colour of form fields. Without a colour they have the automatic one. */
export function setSettingsColor(
  document: Document,
  color?: readonly [red: number, green: number, blue: number],
): void {
  const [r, g, b] = color ?? [0, 0, 0]
  settingFields.color.set(document, new CDocColor({ r, g, b, Auto: color === undefined }))
}
