/*
 * Lets scripts read the colour, format and font schemes of a theme and build a new theme from
 * them. The getters wrap each scheme in a class of its own, and `createTheme` uses these classes
 * to recognise its arguments. The new theme takes effect by being set on a master.
 */
import { runWithoutHistory } from '../../common/base/history/run-without-history'
import { CDrawingTheme, CThemeProps } from '../../common/drawing/format/theme'
import { ApiObject, textOr } from '../../word/api/api-object'
import { change } from '../../word/api/script-change'
import type { MasterSlide } from '../model/master-slide'
import { pageFields } from '../model/page-props'

type Schemes = Pick<CThemeProps, 'clrScheme' | 'fmtScheme' | 'fontScheme'>

export class ApiThemeColorScheme extends ApiObject<Schemes['clrScheme']> {
  protected readonly kindName = 'themeColorScheme'
}

export class ApiThemeFormatScheme extends ApiObject<Schemes['fmtScheme']> {
  protected readonly kindName = 'themeFormatScheme'
}

export class ApiThemeFontScheme extends ApiObject<Schemes['fontScheme']> {
  protected readonly kindName = 'themeFontScheme'
}

/** A theme and the master that uses it. */
export class ApiTheme extends ApiObject<CDrawingTheme> {
  protected readonly kindName = 'theme'
  readonly master: MasterSlide

  constructor(theme: CDrawingTheme, master: MasterSlide) {
    super(theme)
    this.master = master
  }

  GetColorScheme(): ApiThemeColorScheme {
    return new ApiThemeColorScheme(this.element.props.clrScheme)
  }

  GetFormatScheme(): ApiThemeFormatScheme {
    return new ApiThemeFormatScheme(this.element.props.fmtScheme)
  }

  GetFontScheme(): ApiThemeFontScheme {
    return new ApiThemeFontScheme(this.element.props.fontScheme)
  }
}

/** Creates a theme from the given schemes and applies it to the master. Returns null if an argument is invalid. */
export function createTheme(
  name: unknown,
  master: MasterSlide | undefined,
  colors: unknown,
  formats: unknown,
  fonts: unknown,
): ApiTheme | null {
  // Each scheme must be in its own kind of wrapper, so a format scheme in the place of the colours
  // gives null.
  if (!master || !(colors instanceof ApiThemeColorScheme) || !(formats instanceof ApiThemeFormatScheme)) return null
  if (!(fonts instanceof ApiThemeFontScheme)) return null
  const schemes = { clrScheme: colors.element, fmtScheme: formats.element, fontScheme: fonts.element }
  // The theme is built outside the history, and a name that is not text is replaced by an empty
  // one.
  const theme = runWithoutHistory(() => new CDrawingTheme(new CThemeProps({ name: textOr(name, ''), ...schemes })))
  return change([], null, () => {
    // This assignment is the recorded step, so undo gives the master its earlier theme back.
    pageFields.theme.set(master, theme)
    return new ApiTheme(theme, master)
  })
}
