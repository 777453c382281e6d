/** Choices for the layout of a chart, with the keys of their translated texts. */
import type { LiveChartSettings } from '../../../../../../engine/common/charts/data/live-settings'
import {
  AxisTitleChoice,
  BuiltInUnit,
  CrossBetween,
  CrossingRule,
  GridlinesChoice,
  LabelPosition,
  LegendChoice,
  TickLabelPosition,
  TickMark,
  TitleChoice,
} from '../../../../../../engine/common/charts/model/chart-codes'

/** Values to choose from, each with the key of its translated text. */
type Options = readonly (readonly [name: string, value: number | undefined])[]

/**
 * One setting with the values it can take. It holds no chart data: the settings are passed to each
 * function, so one object can serve different charts. `put` takes `never` so that choices with
 * different value types fit into one list. A caller therefore has to cast the value, and must pass
 * one that came from `options`.
 */
export interface ChartChoice {
  readonly title: string
  /**
   * A function, because the values on offer can depend on the chart, as they do for data labels.
   */
  readonly options: (settings: LiveChartSettings) => Options
  /**
   * Undefined means that there is no value, for example because the axis is missing. For data
   * labels it is the value of the option 'none'.
   */
  readonly get: (settings: LiveChartSettings) => number | undefined
  readonly put: (settings: LiveChartSettings, value: never) => void
}

/** Creates a choice. The chosen value is always one of the options, so `put` can take their type. */
function choice<Value extends number | undefined>(
  title: string,
  options: (settings: LiveChartSettings) => readonly (readonly [name: string, value: Value])[],
  get: (settings: LiveChartSettings) => number | undefined,
  put: (settings: LiveChartSettings, value: Value) => void,
): ChartChoice {
  return { title, options, get, put }
}

export const titleChoice = choice<TitleChoice>(
  'textTitle',
  () => [
    ['none', TitleChoice.none],
    ['abovePlot', TitleChoice.noOverlay],
    ['overPlot', TitleChoice.overlay],
  ],
  ({ title }) => title,
  (settings, value) => settings.putTitle(value),
)

export const legendChoice = choice<LegendChoice>(
  'textLegend',
  () => [
    ['none', LegendChoice.none],
    ['left', LegendChoice.left],
    ['top', LegendChoice.top],
    ['right', LegendChoice.right],
    ['bottom', LegendChoice.bottom],
    ['leftOverlay', LegendChoice.leftOverlay],
    ['rightOverlay', LegendChoice.rightOverlay],
  ],
  ({ legendPos }) => legendPos,
  (settings, value) => settings.putLegendPos(value),
)

/**
 * Names for the positions that `labelsChoice` offers. A position without an entry here would be
 * listed with an empty name.
 */
const positionNames: ReadonlyMap<LabelPosition, string> = new Map([
  [LabelPosition.ctr, 'center'],
  [LabelPosition.inBase, 'insideBase'],
  [LabelPosition.inEnd, 'insideEnd'],
  [LabelPosition.outEnd, 'outsideEnd'],
  [LabelPosition.bestFit, 'bestFit'],
  [LabelPosition.l, 'left'],
  [LabelPosition.t, 'top'],
  [LabelPosition.r, 'right'],
  [LabelPosition.b, 'bottom'],
])

/**
 * Whether labels are shown and where they are placed is one choice here, with undefined for no
 * labels. `get` therefore looks at `hasLabels` first, so a position that is still stored doesn't
 * count while labels are off.
 */
export const labelsChoice = choice<LabelPosition | undefined>(
  'textDataLabels',
  settings => {
    const positions = settings.getLabelPositions()
    const offered = positions.map(position => [positionNames.get(position) ?? '', position] as const)
    // With the positions `ctr` and `inEnd`, the options are none, center and insideEnd. With no
    // positions, they are none and shown. The option 'shown' has the value `t`, the same one that
    // `get` returns for labels without a position, so the two must stay equal for the option to be
    // recognized as chosen.
    return [['none', undefined], ...(offered.length > 0 ? offered : [['shown', LabelPosition.t] as const])]
  },
  ({ dataLabelsPos, hasLabels }) => (hasLabels ? (dataLabelsPos ?? LabelPosition.t) : undefined),
  (settings, value) => settings.putDataLabelsPos(value),
)

type Direction = 'horizontal' | 'vertical'
/**
 * Derived from the methods of the settings, as is `Changes`, so a change to their signatures shows
 * up here as a type error.
 */
type Axis = NonNullable<ReturnType<LiveChartSettings['getAxis']>>
type Changes = Parameters<LiveChartSettings['changeAxis']>[1]

/** Creates a choice for one of the axes. `changes` returns the changes to the axis for a chosen value. */
function axisChoice<Value extends number>(
  title: string,
  direction: Direction,
  options: readonly (readonly [name: string, value: Value])[],
  get: (axis: Axis) => number | undefined,
  changes: (value: Value) => Changes,
): ChartChoice {
  return choice<Value>(
    title,
    () => options,
    settings => {
      // If the chart has no axis in this direction, the result is undefined, which matches none of
      // the options of an axis.
      const axis = settings.getAxis(direction)
      return axis && get(axis)
    },
    (settings, value) => settings.changeAxis(direction, changes(value)),
  )
}

/**
 * The titles that both axes offer. The vertical axis adds 'turned' to them below.
 */
const axisTitles = [
  ['none', AxisTitleChoice.none],
  ['shown', AxisTitleChoice.shown],
] as const
const gridlines = [
  ['none', GridlinesChoice.none],
  ['major', GridlinesChoice.major],
  ['minor', GridlinesChoice.minor],
  ['both', GridlinesChoice.both],
] as const

const titleOf = ({ title }: Axis): number => title
const gridlinesOf = (axis: Axis): number => axis.gridlines

export const axisTitleChoices: readonly ChartChoice[] = [
  axisChoice<AxisTitleChoice>('textHorizontal', 'horizontal', axisTitles, titleOf, title => ({ title })),
  axisChoice<AxisTitleChoice>(
    'textVertical',
    'vertical',
    [...axisTitles, ['turned', AxisTitleChoice.turned]],
    titleOf,
    title => ({ title }),
  ),
]

/** Choices for the gridlines. Horizontal gridlines belong to the vertical axis. */
export const gridlineChoices: readonly ChartChoice[] = [
  axisChoice<GridlinesChoice>('textHorizontal', 'vertical', gridlines, gridlinesOf, value => ({ gridlines: value })),
  axisChoice<GridlinesChoice>('textVertical', 'horizontal', gridlines, gridlinesOf, value => ({ gridlines: value })),
]

/**
 * `as const` keeps the exact members of the enum and the pairs as tuples, which `axisChoice` needs
 * to check the values against its type argument.
 */
const units = [
  ['none', BuiltInUnit.none],
  ['hundreds', BuiltInUnit.hundreds],
  ['thousands', BuiltInUnit.thousands],
  ['tenThousands', BuiltInUnit.tenThousands],
  ['hundredThousands', BuiltInUnit.hundredThousands],
  ['millions', BuiltInUnit.millions],
  ['tenMillions', BuiltInUnit.tenMillions],
  ['hundredMillions', BuiltInUnit.hundredMillions],
  ['billions', BuiltInUnit.billions],
  ['trillions', BuiltInUnit.trillions],
] as const
const ticks = [
  ['none', TickMark.none],
  ['inside', TickMark.in],
  ['outside', TickMark.out],
  ['cross', TickMark.cross],
] as const

/** Returns the choices for an axis. They differ between axes with values and axes with categories. */
export function axisChoices(direction: Direction, { kind }: Axis): readonly ChartChoice[] {
  // The names differ between reading and writing: the rule is read from `crossing.rule` but is
  // changed through `crosses`.
  const crosses = axisChoice<CrossingRule>(
    'textCrosses',
    direction,
    [
      ['automatic', CrossingRule.auto],
      ['atMinimum', CrossingRule.minValue],
      ['atMaximum', CrossingRule.maxValue],
    ],
    ({ crossing }) => crossing.rule,
    value => ({ crosses: value }),
  )
  // An axis with values gets display units, and other kinds get the position of the axis relative
  // to the tick marks. The kind is read once, when the list is created, while the getters look up
  // the axis on each call. If it has another kind by then, the `in` checks give undefined. Callers
  // need a new list when the kind changes.
  const ofKind =
    kind === 'value'
      ? axisChoice<BuiltInUnit>(
          ...(['textDisplayUnits', direction, units] as const),
          axis => ('displayUnits' in axis ? axis.displayUnits : undefined),
          displayUnits => ({ displayUnits }),
        )
      : axisChoice<CrossBetween>(
          'textAxisPosition',
          direction,
          [
            ['onTicks', CrossBetween.midCat],
            ['betweenTicks', CrossBetween.between],
          ],
          axis => ('labelPosition' in axis ? axis.labelPosition : undefined),
          labelPosition => ({ labelPosition }),
        )
  // The first, third, fourth and fifth choices are the same for both kinds, so just the second
  // place varies. The arguments spread from `as const` tuples have a fixed length, without which
  // TypeScript would reject the spread.
  return [
    crosses,
    ofKind,
    axisChoice<TickMark>(
      ...(['textMajorTicks', direction, ticks] as const),
      axis => axis.majorTickMark,
      majorTickMark => ({ majorTickMark }),
    ),
    axisChoice<TickMark>(
      ...(['textMinorTicks', direction, ticks] as const),
      axis => axis.minorTickMark,
      minorTickMark => ({ minorTickMark }),
    ),
    axisChoice<TickLabelPosition>(
      'textLabelPosition',
      direction,
      [
        ['none', TickLabelPosition.none],
        ['low', TickLabelPosition.low],
        ['high', TickLabelPosition.high],
        ['nextToAxis', TickLabelPosition.nextTo],
      ],
      axis => axis.tickLabelPos,
      tickLabelPos => ({ tickLabelPos }),
    ),
  ]
}
