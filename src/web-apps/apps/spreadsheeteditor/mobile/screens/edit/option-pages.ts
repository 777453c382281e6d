/** The pages on which one of several options is chosen, a row each. */

/** What the page that opens them hands to the pages of dates and times. */
export interface DateFormatOwner {
  /**
   * The two lists are picked by name in `formatPage`, so their names have to agree with its
   * `options` parameter.
   */
  readonly dateFormats: readonly FormatOption[]
  readonly timeFormats: readonly FormatOption[]
  readonly onCellFormat: (value: string) => void
}

/**
 * `displayValue` is what the row shows, `value` is what goes to `onCellFormat`.
 */
interface FormatOption {
  readonly displayValue: string
  readonly value: string
}

/** Labels by their number. */
type LayoutOptions = Readonly<Record<number, string>>

/**
 * Choices are compared by `value`; `display` becomes the `displayValue` of the row.
 */
interface AxisOption {
  readonly display: string
  readonly value: number
}

/** Of the chart's layout, by the names that the page which opens them has for them. */
type LayoutOwner = Readonly<
  Record<
    | 'chartLayoutTitles'
    | 'chartLayoutLegends'
    | 'chartLayoutAxisTitleHorizontal'
    | 'chartLayoutAxisTitleVertical'
    | 'chartLayoutGridlinesHorizontal'
    | 'chartLayoutGridlinesVertical'
    | 'chartDataLabels',
    LayoutOptions
  > &
    Record<
      | 'chartTitle'
      | 'chartLegend'
      | 'chartAxisHorTitle'
      | 'chartAxisVertTitle'
      | 'chartHorGridlines'
      | 'chartVertGridlines'
      | 'chartDataLabel',
      number
    > &
    Record<
      | 'setTitle'
      | 'setLegend'
      | 'setAxisHorTitle'
      | 'setAxisVertTitle'
      | 'setHorGridlines'
      | 'setVertGridlines'
      | 'setDataLabel',
      (value: number) => void
    > & {
      /** Calls the method of the chart's settings. */
      setLayoutProperty: (method: string, value: number) => void
    }
>

/**
 * What the pages for a chart axis need: the lists, the current options, setters that take a whole
 * option, and handlers that take just its number. The vertical and the horizontal axis share the
 * lists and setters for crossing and tick marks, so there it is the handler, `onVer…` or `onHor…`,
 * that tells which axis changes.
 */
type AxisOwner = Readonly<
  Record<
    | 'axisCrosses'
    | 'vertAxisDisplayUnits'
    | 'tickOptions'
    | 'verticalAxisLabelsPosition'
    | 'horAxisPosition'
    | 'horAxisLabelsPosition',
    readonly AxisOption[]
  > &
    Record<
      | 'currentAxisCrosses'
      | 'currentDisplayUnits'
      | 'currentMajorType'
      | 'currentMinorType'
      | 'currentLabelsPosition'
      | 'axisPosition',
      AxisOption
    > &
    Record<
      'setAxisCrosses' | 'setDisplayUnits' | 'setMajorType' | 'setMinorType' | 'setLabelsPosition' | 'setAxisPosition',
      (option: AxisOption) => void
    > &
    Record<
      | 'onVerAxisCrossType'
      | 'onVerAxisDisplayUnits'
      | 'onVerAxisTickMajor'
      | 'onVerAxisTickMinor'
      | 'onVerAxisLabelPos'
      | 'onHorAxisCrossType'
      | 'onHorAxisPos'
      | 'onHorAxisTickMajor'
      | 'onHorAxisTickMinor'
      | 'onHorAxisLabelPos',
      (value: number) => void
    >
>

/** As the page shows it. */
interface ListedOption {
  readonly displayValue: string
  /**
   * Has a meaning on pages with `isRadio`; `formatPage` sets it to false throughout.
   */
  readonly isCurrent: boolean
  /** Tells whoever has opened the page. */
  readonly choose: () => void
}

/**
 * Describes a page without holding its data. The owner is passed to `list` when the page is
 * rendered, so one description serves whatever owner has opened it.
 */
export interface OptionPageRow<Owner> {
  /**
   * A translation key, which `OptionPage` translates.
   */
  readonly title: string
  /** The page marks what was chosen, and closes. */
  readonly isRadio: boolean
  /**
   * Reads the owner at the time of the call, so the options and the current mark are as fresh as
   * the owner passed in.
   */
  readonly list: (owner: Owner) => readonly ListedOption[]
}

/**
 * Makes a page without marks. A tap hands the format's code to the owner, and the page stays open
 * for another try.
 */
function formatPage(title: string, options: 'dateFormats' | 'timeFormats'): OptionPageRow<DateFormatOwner> {
  return {
    title,
    isRadio: false,
    list: owner =>
      owner[options].map(({ displayValue, value }) => ({
        ...{ displayValue, isCurrent: false },
        choose: () => owner.onCellFormat(value),
      })),
  }
}

/**
 * The keys of `Owner` whose members fit `Kind`. Each key maps to itself or to `never`, and
 * indexing by the keys joins the results, where `never` drops out. For `LayoutOwner` and `number`
 * this leaves 'chartTitle', 'chartLegend' and the other current values, so passing a setter in
 * their place fails to compile.
 */
type NamesOf<Owner, Kind> = { [Name in keyof Owner]: Owner[Name] extends Kind ? Name : never }[keyof Owner]

/**
 * Makes a page for one part of the chart's layout. The first four parameters after the title name
 * members of the owner, apart from `method`, which names the method of the chart's settings and is
 * a plain string that the compiler doesn't check.
 */
function layoutPage(
  title: string,
  options: NamesOf<LayoutOwner, LayoutOptions>,
  current: NamesOf<LayoutOwner, number>,
  setter: Exclude<NamesOf<LayoutOwner, (value: number) => void>, 'setLayoutProperty'>,
  method: string,
): OptionPageRow<LayoutOwner> {
  return {
    title,
    isRadio: true,
    // `Object.entries` gives the keys as strings, so they are turned into numbers before the
    // strict comparison with the current value. The sort is needed for negative keys: JavaScript
    // lists 0 and 1 first and -1 after them, whereas the page shows -1, 0, 1.
    list: owner =>
      Object.entries(owner[options])
        .map(([value, displayValue]) => ({ value: Number(value), displayValue }))
        .sort((one, other) => one.value - other.value)
        .map(({ value, displayValue }) => ({
          ...{ displayValue, isCurrent: value === owner[current] },
          // Tells the owner first, then the chart. For the legend, choosing 2 calls `setLegend(2)`
          // and then `setLayoutProperty('putLegendPos', 2)`. Leaving out either call would let the
          // owner's value and the chart drift apart.
          choose() {
            owner[setter](value)
            owner.setLayoutProperty(method, value)
          },
        })),
  }
}

/**
 * Makes a page for one setting of an axis. Unlike `layoutPage` it keeps the order of the owner's
 * list, and calls a separate handler for each setting instead of passing a method name.
 */
function axisPage(
  title: string,
  options: NamesOf<AxisOwner, readonly AxisOption[]>,
  current: NamesOf<AxisOwner, AxisOption>,
  setter: Extract<keyof AxisOwner, `set${string}`>,
  handler: Extract<keyof AxisOwner, `on${string}`>,
): OptionPageRow<AxisOwner> {
  return {
    title,
    isRadio: true,
    // The current option is compared by its number, so the owner may hold a different object than
    // the one in the list.
    list: owner =>
      owner[options].map(option => ({
        ...{ displayValue: option.display, isCurrent: option.value === owner[current].value },
        // The setter gets the whole option, as the owner keeps its label as well, while the
        // handler gets just the number.
        choose() {
          owner[setter](option)
          owner[handler](option.value)
        },
      })),
  }
}

/**
 * Builds the translation key. It has to stand before `optionPages`, which calls it while the
 * module loads. Inside the functions above, the parameter `title` hides it.
 */
const title = (name: string) => `View.Edit.${name}`

/**
 * Built once at load, without any owner. `as const` keeps the spread arguments as tuples of exact
 * names; as plain string arrays they would fit neither the number nor the types of the parameters.
 * A row such as `verticalAxisMinorTick` reads as: list `tickOptions`, mark `currentMinorType`,
 * then call `setMinorType` and `onVerAxisTickMinor`. Rows for the two axes look much alike, so
 * check the handler when copying one.
 */
export const optionPages = {
  dateFormat: formatPage(title('textDate'), 'dateFormats'),
  timeFormat: formatPage(title('textTime'), 'timeFormats'),

  chartTitle: layoutPage(title('textChartTitle'), 'chartLayoutTitles', 'chartTitle', 'setTitle', 'putTitle'),
  legend: layoutPage(title('textLegend'), 'chartLayoutLegends', 'chartLegend', 'setLegend', 'putLegendPos'),
  horizontalAxisTitle: layoutPage(
    ...([title('textHorizontal'), 'chartLayoutAxisTitleHorizontal', 'chartAxisHorTitle'] as const),
    ...(['setAxisHorTitle', 'putHorAxisLabel'] as const),
  ),
  verticalAxisTitle: layoutPage(
    ...([title('textVertical'), 'chartLayoutAxisTitleVertical', 'chartAxisVertTitle'] as const),
    ...(['setAxisVertTitle', 'putVertAxisLabel'] as const),
  ),
  horizontalGridlines: layoutPage(
    ...([title('textHorizontal'), 'chartLayoutGridlinesHorizontal', 'chartHorGridlines'] as const),
    ...(['setHorGridlines', 'putHorGridLines'] as const),
  ),
  verticalGridlines: layoutPage(
    ...([title('textVertical'), 'chartLayoutGridlinesVertical', 'chartVertGridlines'] as const),
    ...(['setVertGridlines', 'putVertGridLines'] as const),
  ),
  dataLabels: layoutPage(
    ...([title('textDataLabels'), 'chartDataLabels', 'chartDataLabel', 'setDataLabel', 'putDataLabelsPos'] as const),
  ),

  verticalAxisCrosses: axisPage(
    ...([
      title('textAxisCrosses'),
      'axisCrosses',
      'currentAxisCrosses',
      'setAxisCrosses',
      'onVerAxisCrossType',
    ] as const),
  ),
  verticalAxisDisplayUnits: axisPage(
    ...([title('textDisplayUnits'), 'vertAxisDisplayUnits', 'currentDisplayUnits'] as const),
    ...(['setDisplayUnits', 'onVerAxisDisplayUnits'] as const),
  ),
  verticalAxisMajorTick: axisPage(
    ...([title('textMajorType'), 'tickOptions', 'currentMajorType', 'setMajorType', 'onVerAxisTickMajor'] as const),
  ),
  verticalAxisMinorTick: axisPage(
    ...([title('textMinorType'), 'tickOptions', 'currentMinorType', 'setMinorType', 'onVerAxisTickMinor'] as const),
  ),
  verticalAxisLabelPosition: axisPage(
    ...([title('textLabelPosition'), 'verticalAxisLabelsPosition', 'currentLabelsPosition'] as const),
    ...(['setLabelsPosition', 'onVerAxisLabelPos'] as const),
  ),
  horizontalAxisCrosses: axisPage(
    ...([
      title('textAxisCrosses'),
      'axisCrosses',
      'currentAxisCrosses',
      'setAxisCrosses',
      'onHorAxisCrossType',
    ] as const),
  ),
  horizontalAxisPosition: axisPage(
    ...([title('textAxisPosition'), 'horAxisPosition', 'axisPosition', 'setAxisPosition', 'onHorAxisPos'] as const),
  ),
  horizontalAxisMajorTick: axisPage(
    ...([title('textMajorType'), 'tickOptions', 'currentMajorType', 'setMajorType', 'onHorAxisTickMajor'] as const),
  ),
  horizontalAxisMinorTick: axisPage(
    ...([title('textMinorType'), 'tickOptions', 'currentMinorType', 'setMinorType', 'onHorAxisTickMinor'] as const),
  ),
  horizontalAxisLabelPosition: axisPage(
    ...([title('textLabelPosition'), 'horAxisLabelsPosition', 'currentLabelsPosition'] as const),
    ...(['setLabelsPosition', 'onHorAxisLabelPos'] as const),
  ),
}
