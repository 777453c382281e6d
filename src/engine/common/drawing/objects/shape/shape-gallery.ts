/** Shape in the gallery. `Type` is its name for `createShape` and `startDrawing`. */
interface GalleryShape {
  /**
   * An ending WithArrow or WithTwoArrows is cut off before the geometry is looked up, so
   * lineWithTwoArrows becomes line with a triangle at both ends.
   */
  readonly Type: string
}

/**
 * Any run of spaces and line breaks separates two names, but a space at either end of the string
 * would add an empty name. Here textRect is the text box, which has the outline of rect but its
 * own formatting and size.
 */
const basic = `textRect rect ellipse triangle rtTriangle parallelogram trapezoid diamond pentagon hexagon heptagon octagon decagon
  dodecagon pie chord teardrop frame halfFrame corner diagStripe plus plaque can cube bevel donut noSmoking blockArc foldedCorner
  smileyFace heart lightningBolt sun moon cloud arc bracePair leftBracket rightBracket leftBrace rightBrace`
const arrows = `rightArrow leftArrow upArrow downArrow leftRightArrow upDownArrow quadArrow leftRightUpArrow bentArrow uturnArrow
  leftUpArrow bentUpArrow curvedRightArrow curvedLeftArrow curvedUpArrow curvedDownArrow stripedRightArrow notchedRightArrow
  homePlate chevron rightArrowCallout downArrowCallout leftArrowCallout upArrowCallout leftRightArrowCallout quadArrowCallout
  circularArrow`
const signs = 'mathPlus mathMinus mathMultiply mathDivide mathEqual mathNotEqual'
/**
 * The prefix flowChart matters: it gives a tapped shape 25.4 by 17 mm instead of a square. Despite
 * its name, flowChartConnector is an ordinary shape, because isConnectorPreset tests the whole
 * name.
 */
const flowchart = `flowChartProcess flowChartAlternateProcess flowChartDecision flowChartInputOutput flowChartPredefinedProcess
  flowChartInternalStorage flowChartDocument flowChartMultidocument flowChartTerminator flowChartPreparation
  flowChartManualInput flowChartManualOperation flowChartConnector flowChartOffpageConnector flowChartPunchedCard
  flowChartPunchedTape flowChartSummingJunction flowChartOr flowChartCollate flowChartSort flowChartExtract flowChartMerge
  flowChartOnlineStorage flowChartDelay flowChartMagneticTape flowChartMagneticDisk flowChartMagneticDrum flowChartDisplay`
const stars = `irregularSeal1 irregularSeal2 star4 star5 star6 star7 star8 star10 star12 star16 star24 star32 ribbon2 ribbon
  ellipseRibbon2 ellipseRibbon verticalScroll horizontalScroll wave doubleWave`
const callouts = `wedgeRectCallout wedgeRoundRectCallout wedgeEllipseCallout cloudCallout borderCallout1 borderCallout2
  borderCallout3 accentCallout1 accentCallout2 accentCallout3 callout1 callout2 callout3 accentBorderCallout1
  accentBorderCallout2 accentBorderCallout3`
const buttons = `actionButtonBackPrevious actionButtonForwardNext actionButtonBeginning actionButtonEnd actionButtonHome
  actionButtonInformation actionButtonReturn actionButtonMovie actionButtonDocument actionButtonSound actionButtonHelp
  actionButtonBlank`
/**
 * The name rect is also in the first group, so a name doesn't identify a single gallery entry.
 */
const rectangles = `rect roundRect snip1Rect snip2SameRect snip2DiagRect snipRoundRect round1Rect round2SameRect
  round2DiagRect`
/**
 * The first nine names pass isConnectorPreset once the arrow ending is removed, so createShape
 * makes connectors of them. It would make ordinary shapes of spline, polyline1 and polyline2.
 */
const lines = `line lineWithArrow lineWithTwoArrows bentConnector5 bentConnector5WithArrow bentConnector5WithTwoArrows
  curvedConnector3 curvedConnector3WithArrow curvedConnector3WithTwoArrows spline polyline1 polyline2`

/** All shapes that users can insert, grouped and in the order of the gallery. */
export const shapeGalleryGroups: readonly (readonly GalleryShape[])[] = [
  basic,
  arrows,
  signs,
  flowchart,
  stars,
  callouts,
  buttons,
  rectangles,
  lines,
].map(names => names.split(/\s+/).map(Type => ({ Type })))
