/** Stores the labels of points and trendlines. */
import { childRecords, repeated } from '../../base/records/forms'
import { bool, converted, nested, record, string, type FieldRecord, type Kind } from '../../base/records/records'
import { LabelPosition } from '../../charts/model/chart-codes'
import { CDataLabel, CDataLabelProps, CDataLabels, CDataLabelsProps } from '../../charts/model/parts/data-labels'
import { CManualLayout } from '../../charts/model/parts/records'
import { numbered, copyFields } from '../stored-fields'
import { boolElement, codeElement, intElement, partOf, shapeProps, storedLines, textProps } from './chart-kinds'
import { storedLabelText, storedLayout, storedNumberFormat } from './layout-records'
import { dataLabelNumbers, dataLabelsNumbers, labelExtensionNumbers, trendlineLabelNumbers } from './record-numbers'

/** Label settings that newer programs have added to the file format. */
class CLabelExtension extends record({ showDataLabelsRange: bool }) {}

/**
 * Only one setting of the extension is understood here. The rest is kept as unread bytes, which
 * `extensionOf` and `applyExtension` pass between record and props.
 */
const storedExtension = childRecords(
  CLabelExtension,
  numbered(labelExtensionNumbers, { showDataLabelsRange: boolElement }),
)

/**
 * In the model, the extension isn't a record of its own. Its setting and its unread bytes are two
 * fields among the other label settings.
 */
interface ExtendedProps extends FieldRecord {
  showDataLabelsRange: boolean | undefined
  keptExtension: Uint8Array | undefined
}

/**
 * Builds the nested record from the two fields. If there is nothing to store in it, the result is
 * undefined, so that labels don't get an empty extension.
 */
function extensionOf({ showDataLabelsRange, keptExtension }: ExtendedProps): CLabelExtension | undefined {
  const extension = new CLabelExtension({ showDataLabelsRange })
  if (keptExtension) extension.unread = keptExtension
  return extension.hasAny() ? extension : undefined
}

/**
 * The reverse of `extensionOf`. It changes the props it gets and returns the same object, so
 * callers pass a fresh copy. Without an extension, both fields become undefined.
 */
function applyExtension<Props extends ExtendedProps>(
  props: Props,
  extension: Readonly<CLabelExtension> | undefined,
): Props {
  props.showDataLabelsRange = extension?.showDataLabelsRange
  props.keptExtension = extension?.unread
  return props
}

/**
 * Forms shared by the labels of points and of whole series. The label of a trendline lists its
 * own, because it has no records for most of these.
 */
const common = {
  dLblPos: codeElement(LabelPosition),
  delete: boolElement,
  numFmt: storedNumberFormat,
  separator: string,
  showBubbleSize: boolElement,
  showCatName: boolElement,
  showLegendKey: boolElement,
  showPercent: boolElement,
  showSerName: boolElement,
  showVal: boolElement,
  spPr: shapeProps,
  txPr: textProps,
  extension: storedExtension,
} as const

// Labels of a single point

class CStoredLabel extends record({ ...CDataLabelProps.rows, extension: nested(CLabelExtension) }) {}

/**
 * `CStoredLabel` has the rows of the props and the nested extension. Fields are copied by name in
 * both directions, and only the extension has to be converted separately.
 */
export const dataLabel: Kind<CDataLabel> = partOf(
  props => new CDataLabel(props),
  converted<CDataLabelProps, CStoredLabel>(
    childRecords(
      CStoredLabel,
      numbered(dataLabelNumbers, { ...common, idx: intElement, layout: storedLayout, tx: storedLabelText }),
    ),
    props => {
      const stored = copyFields(CStoredLabel, props)
      // A label that wasn't moved is written with an empty layout instead of none. It is set on
      // the stored copy, so the label itself still has no layout.
      stored.layout ??= new CManualLayout()
      stored.extension = extensionOf(props)
      return stored
    },
    stored => applyExtension(copyFields(CDataLabelProps, stored), stored.extension),
  ),
)

// Labels of a series or a plot

class CStoredLabels extends record({ ...CDataLabelsProps.rows, extension: nested(CLabelExtension) }) {}

/**
 * Works as for a single point, but also contains the labels of points that differ from the rest,
 * each stored by `dataLabel` with its own extension.
 */
export const dataLabels: Kind<CDataLabels> = partOf(
  props => new CDataLabels(props),
  converted<CDataLabelsProps, CStoredLabels>(
    childRecords(
      CStoredLabels,
      numbered(dataLabelsNumbers, {
        ...common,
        dLbl: repeated(dataLabel),
        leaderLines: storedLines,
        showLeaderLines: boolElement,
      }),
    ),
    props => {
      const stored = copyFields(CStoredLabels, props)
      // A label without an index can't be matched to a point, so it isn't written. The comparison
      // with undefined keeps the first point, whose index is 0: of the indexes 0, undefined and 3,
      // the labels for 0 and 3 remain.
      stored.dLbl = props.dLbl?.filter(label => label.props.idx !== undefined)
      stored.extension = extensionOf(props)
      return stored
    },
    stored => applyExtension(copyFields(CDataLabelsProps, stored), stored.extension),
  ),
)

/** The label of a trendline. It has fewer records than other labels, and they have different numbers. */
export const trendlineLabel: Kind<CDataLabel> = partOf(
  props => new CDataLabel(props),
  childRecords(
    CDataLabelProps,
    numbered(trendlineLabelNumbers, {
      layout: storedLayout,
      tx: storedLabelText,
      numFmt: storedNumberFormat,
      spPr: shapeProps,
      txPr: textProps,
    }),
  ),
)
