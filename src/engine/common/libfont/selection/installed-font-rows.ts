/** Bits of the first code page range in the OS/2 table. */
export const codePageBits = {
  latin: 0,
  centralEurope: 1,
  cyrillic: 2,
  greek: 3,
  turkish: 4,
  hebrew: 5,
  arabic: 6,
  baltic: 7,
  vietnamese: 8,
  thai: 16,
  japanese: 17,
  simplifiedChinese: 18,
  korean: 19,
  traditionalChinese: 20,
  symbol: 31,
} as const
/**
 * Derived from the keys of `codePageBits`, so a row can only name a code page that has a bit. A
 * new code page is added there, not here.
 */
export type CodePage = keyof typeof codePageBits

/** Appearance of a font. A `special` font exists for its own symbols or script and never replaces another font. */
export type FontLook = 'serif' | 'sans' | 'ornament' | 'script' | 'special'

/**
 * Name, appearance, ten PANOSE classes as hexadecimal bytes, and code pages of a font. Weight and width are missing if
 * they are 400 and 5.
 */
type InstalledFontRow = readonly [
  name: string,
  look: FontLook,
  panose: string,
  codePages: readonly CodePage[],
  weight?: number,
  width?: number,
]

/**
 * Also stands in rows for scripts that have no entry in `codePageBits`, such as Noto Sans
 * Devanagari, Noto Serif Tibetan and Mangal, so their code pages do not show what they are made
 * for. `as const` keeps the exact names in the type. As plain strings, they would not be accepted
 * as `CodePage` in the rows.
 */
const western = ['latin'] as const
/**
 * Base of `worldwide`, `japanese` and `korean`, and spread into some rows directly, so a code page
 * added here reaches all of those fonts. None of its members belongs to the rare code pages of the
 * font picker: a font that lacks one of them gets 10 or 50 for it, not 1000.
 */
const european = ['latin', 'centralEurope', 'cyrillic', 'greek', 'turkish', 'baltic'] as const
/**
 * Hebrew and Arabic are rare code pages for the font picker, Vietnamese is not. When all of these
 * code pages are requested, a font with just the `european` ones gets 1000 each for Hebrew and
 * Arabic, so it can hardly compete with another font that is `worldwide`, such as Times New Roman
 * for Arial. Give this list to a font only if both scripts should weigh that much in its
 * replacement.
 */
const worldwide = [...european, 'hebrew', 'arabic', 'vietnamese'] as const
/**
 * A font with simplified Chinese counts as East Asian in the font selector, which compares it with
 * other East Asian fonts as long as a suitable one is usable. Used by itself for LiSu and YouYuan,
 * and as the base of `withKana`.
 */
const chinese = ['latin', 'simplifiedChinese'] as const
/** Code pages of Chinese fonts that also contain traditional characters and the Japanese syllables. */
const withKana = [...chinese, 'japanese', 'traditionalChinese'] as const
/**
 * Shares no East Asian code page with `chinese`. PMingLiU and DFKai-SB can still be replaced by
 * SimSun without the penalty of 1000, because `withKana` includes traditional Chinese. Microsoft
 * JhengHei does not use this list, as its row combines traditional Chinese with the `european`
 * code pages.
 */
const taiwanese = ['latin', 'traditionalChinese'] as const
/**
 * Among the fonts that the page may serve, those with `withKana` and WenQuanYi Micro Hei Mono have
 * the Japanese code page too. They can therefore replace a font such as MS Mincho without the
 * penalty of 1000, while Monoplex KR gets it.
 */
const japanese = [...european, 'japanese'] as const
/**
 * Monoplex KR is the one font in the first group of rows with this code page. The other East Asian
 * fonts of that group get 1000 when a font such as Batang or Malgun Gothic is requested, which
 * steers Korean text to Monoplex KR. If it lost this list, Korean fonts would be replaced by
 * Chinese ones.
 */
const korean = [...european, 'korean'] as const
/**
 * Thai is a rare code page but not an East Asian one, so these fonts are compared with the western
 * ones. Tahoma has it as well, added to `worldwide` in its row.
 */
const thai = ['latin', 'thai'] as const
/**
 * Requested for a font such as Andalus, this gives 1000 to a font with just the `european` code
 * pages, but not to Arial, Times New Roman or Courier New, which have Arabic through `worldwide`.
 */
const arabic = ['latin', 'arabic'] as const
/**
 * Works like `arabic`: for David or Miriam, the fonts with `worldwide` avoid the penalty of 1000
 * for the missing Hebrew code page.
 */
const hebrew = ['latin', 'hebrew'] as const
/**
 * Has no Latin code page, and the rows that use it are all `special`. Its bit is 31, the sign bit
 * of a 32-bit number, so a field that contains it can be negative in bit operations. Test it with
 * `>>>`, as the font picker does, or compare with 0 by `!==`, not by `>`.
 */
const symbol = ['symbol'] as const

/**
 * The PANOSE text needs exactly 20 hexadecimal digits, two for each class: Arial's starts with 2,
 * 11, 6, 4. A class of 00 in a requested font is skipped in the comparison, so a row with many
 * zeros says little about its shape. Width comes after weight, so a narrow font of regular weight
 * must state both, as Arial Narrow does with 400 and 3. Names that `font-aliases.ts` groups with a
 * row, such as Helvetica with Arial, need no row to be replaced by that font when it is usable.
 */
export const installedFontRows: readonly InstalledFontRow[] = [
  // Fonts that the page itself may serve
  ['Arial', 'sans', '020B0604020202020204', worldwide],
  ['Calibri', 'sans', '020F0502020204030204', european],
  ['Cambria', 'serif', '02040503050406030204', european],
  ['Cambria Math', 'special', '02040503050406030204', european],
  ['Courier New', 'serif', '02070309020205020404', worldwide],
  ['FangSong_GB2312', 'serif', '02010609030101010101', withKana],
  ['KaiTi_GB2312', 'serif', '02010609030101010101', withKana],
  ['Monoplex KR', 'sans', '020B0609030804020204', korean],
  ['Noto Emoji', 'special', '05020103010202020202', symbol],
  ['Noto Sans Arabic', 'special', '020B0502040504020204', arabic],
  ['Noto Sans Bengali', 'special', '020B0502040504020204', western],
  ['Noto Sans Devanagari', 'special', '020B0502040504020204', western],
  ['Noto Sans Symbols 2', 'special', '05000000000000000000', symbol],
  ['Noto Sans Tamil', 'special', '020B0502040504020204', western],
  ['Noto Sans Thai', 'special', '020B0502040504020204', thai],
  ['Noto Serif Tibetan', 'special', '02020600060500020200', western],
  ['SimHei', 'sans', '02010609060101010101', withKana],
  ['SimSun', 'serif', '02010600030101010101', withKana],
  ['Times New Roman', 'serif', '02020603050405020304', worldwide],
  [
    'WenQuanYi Micro Hei Mono',
    'sans',
    '020B0606030804020204',
    [...european, 'japanese', 'simplifiedChinese', 'traditionalChinese'],
  ],

  // Latin, Greek and Cyrillic
  ['Agency FB', 'sans', '020B0503020202020204', western],
  ['Algerian', 'ornament', '04020705040A02060702', western],
  ['Arial Black', 'sans', '020B0A04020102020204', european, 900],
  ['Arial Narrow', 'sans', '020B0606020202030204', european, 400, 3],
  ['Arial Rounded MT Bold', 'sans', '020F0704030504030204', western, 700],
  ['Baskerville Old Face', 'serif', '02020602080505020303', western],
  ['Bauhaus 93', 'ornament', '04030905020B02020C02', western],
  ['Bell MT', 'serif', '02020503060305020303', western],
  ['Berlin Sans FB', 'sans', '020E0602020502020306', western],
  ['Bodoni MT', 'serif', '02070603080606020203', western],
  ['Book Antiqua', 'serif', '02040602050305030304', european],
  ['Bookman Old Style', 'serif', '02050604050505020204', european],
  ['Bradley Hand ITC', 'script', '03070402050302030203', western],
  ['Britannic Bold', 'sans', '020B0903060703020204', western, 700],
  ['Brush Script MT', 'script', '03060802040406070304', western],
  ['Californian FB', 'serif', '0207040306080B030204', western],
  ['Candara', 'sans', '020E0502030303020204', european],
  ['Castellar', 'ornament', '020A0402060406010301', western],
  ['Centaur', 'serif', '02030504050205020304', western],
  ['Century', 'serif', '02040604050505020304', european],
  ['Century Gothic', 'sans', '020B0502020202020204', european],
  ['Century Schoolbook', 'serif', '02040604050505020304', european],
  ['Comic Sans MS', 'script', '030F0702030302020204', european],
  ['Consolas', 'sans', '020B0609020204030204', european],
  ['Constantia', 'serif', '02030602050306030303', european],
  ['Cooper Black', 'serif', '0208090404030B020404', western, 900],
  ['Copperplate Gothic Light', 'sans', '020E0507020206020404', western, 300],
  ['Corbel', 'sans', '020B0503020204020204', european],
  ['Curlz MT', 'ornament', '04040404050702020202', western],
  ['DejaVu Sans', 'sans', '020B0603030804020204', european],
  ['DejaVu Sans Mono', 'sans', '020B0609030804020204', european],
  ['DejaVu Serif', 'serif', '02060603050605020204', european],
  ['Ebrima', 'sans', '02000000000000000000', western],
  ['Edwardian Script ITC', 'script', '030303020407070D0804', western],
  ['Elephant', 'serif', '02020904090505020303', western],
  ['Eras Medium ITC', 'sans', '020B0602030504020804', western],
  ['Footlight MT Light', 'serif', '0204060206030A020304', western, 300],
  ['Franklin Gothic Book', 'sans', '020B0503020102020204', european],
  ['Franklin Gothic Medium', 'sans', '020B0603020102020204', european],
  ['Freestyle Script', 'script', '030804020302050B0404', western],
  ['Gabriola', 'ornament', '04040605051002020D02', european],
  ['Garamond', 'serif', '02020404030301010803', european],
  ['Georgia', 'serif', '02040502050405020303', european],
  ['Gill Sans MT', 'sans', '020B0502020104020203', western],
  ['Goudy Old Style', 'serif', '02020502050305020303', western],
  ['Haettenschweiler', 'sans', '020B0706040902060204', european, 400, 3],
  ['High Tower Text', 'serif', '02040502050506030303', western],
  ['Impact', 'sans', '020B0806030902050204', european, 800, 3],
  ['Lato', 'sans', '020F0502020204030203', european],
  ['Lucida Bright', 'serif', '02040602050505020304', western],
  ['Lucida Calligraphy', 'script', '03010101010101010101', western],
  ['Lucida Console', 'sans', '020B0609040504020204', european],
  ['Lucida Handwriting', 'script', '03010101010101010101', western],
  ['Lucida Sans Unicode', 'sans', '020B0602030504020204', european],
  ['Maiandra GD', 'sans', '020E0502030308020204', western],
  ['Microsoft Sans Serif', 'sans', '020B0604020202020204', worldwide],
  ['Mistral', 'script', '03090702030407020403', european],
  ['Modern No. 20', 'serif', '02070704070505020303', western],
  ['Monotype Corsiva', 'script', '03010101010201010101', european],
  ['Open Sans', 'sans', '020B0606030504020204', european],
  ['Palatino Linotype', 'serif', '02040502050505030304', european],
  ['Papyrus', 'script', '03070502060502030205', western],
  ['Perpetua', 'serif', '02020502060401020303', western],
  ['Playbill', 'ornament', '040506030A0602020202', western],
  ['PT Sans', 'sans', '020B0503020203020204', european],
  ['PT Serif', 'serif', '020A0603040505020204', european],
  ['Rockwell', 'serif', '02060603020205020403', western],
  ['Segoe Print', 'script', '02000600000000000000', european],
  ['Segoe Script', 'script', '020B0504020000000003', european],
  ['Segoe UI', 'sans', '020B0502040204020203', worldwide],
  ['Stencil', 'ornament', '040409050D0802020404', western],
  ['Sylfaen', 'serif', '010A0502050306030303', european],
  ['Tahoma', 'sans', '020B0604030504040204', [...worldwide, 'thai']],
  ['Trebuchet MS', 'sans', '020B0603020202020204', european],
  ['Tw Cen MT', 'sans', '020B0602020104020603', western],
  ['Verdana', 'sans', '020B0604030504040204', european],
  ['Vivaldi', 'script', '03020602050506090804', western],

  // East Asia
  ['Batang', 'serif', '02030600000101010101', korean],
  ['DengXian', 'sans', '02010600030101010101', [...european, 'simplifiedChinese']],
  ['DFKai-SB', 'serif', '03000509000000000000', taiwanese],
  ['Dotum', 'sans', '020B0600000101010101', korean],
  ['Gulim', 'sans', '020B0600000101010101', korean],
  ['Gungsuh', 'serif', '02030600000101010101', korean],
  ['LiSu', 'serif', '02010509060101010101', chinese],
  ['Malgun Gothic', 'sans', '020B0503020000020004', korean],
  ['Meiryo', 'sans', '020B0604030504040204', japanese],
  ['Microsoft JhengHei', 'sans', '020B0604030504040204', [...european, 'traditionalChinese']],
  ['Microsoft YaHei', 'sans', '020B0503020204020204', [...european, 'simplifiedChinese']],
  ['MS Gothic', 'sans', '020B0609070205080204', japanese],
  ['MS Mincho', 'serif', '02020609040205080304', japanese],
  ['MS PGothic', 'sans', '020B0600070205080204', japanese],
  ['MS PMincho', 'serif', '02020600040205080304', japanese],
  ['PMingLiU', 'serif', '02020500000000000000', taiwanese],
  ['YouYuan', 'sans', '02010509060101010101', chinese],
  ['Yu Gothic', 'sans', '020B0400000000000000', japanese],
  ['Yu Mincho', 'serif', '02020400000000000000', japanese],

  // Other writing systems
  ['Andalus', 'serif', '02020603050405020304', arabic],
  ['Angsana New', 'serif', '02020603050405020304', thai],
  ['Arabic Typesetting', 'script', '03020402040406030203', arabic],
  ['Browallia New', 'sans', '020B0604020202020204', thai],
  ['Cordia New', 'sans', '020B0304020202020204', thai],
  ['David', 'sans', '020E0502060401010101', hebrew],
  ['FrankRuehl', 'serif', '020E0503060101010101', hebrew],
  ['Leelawadee', 'sans', '020B0502040204020203', thai],
  ['Mangal', 'serif', '02040503050203030202', western],
  ['Microsoft Himalaya', 'serif', '01010100010101010101', western],
  ['Miriam', 'sans', '020B0502050101010101', hebrew],
  ['Nirmala UI', 'sans', '020B0502040204020203', western],
  ['Sakkal Majalla', 'serif', '02000000000000000000', arabic],
  ['Simplified Arabic', 'serif', '02020603050405020304', arabic],
  ['Traditional Arabic', 'serif', '02020603050405020304', arabic],

  // Symbols
  ['Symbol', 'special', '05050102010706020507', symbol],
  ['Webdings', 'special', '05030102010509060703', symbol],
  ['Wingdings', 'special', '05000000000000000000', symbol],
  ['Wingdings 2', 'special', '05020102010507070707', symbol],
  ['Wingdings 3', 'special', '05040102010807070707', symbol],
]
