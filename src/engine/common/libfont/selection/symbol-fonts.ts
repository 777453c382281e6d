/**
 * Symbol fonts show symbols where other fonts have letters. Lists, check boxes and formulas refer to them with codes
 * from U+F020 to U+F0FF, or with the letters below U+0100. The symbols themselves exist in Unicode, so that other fonts
 * can show them.
 */
import { lazy } from '../../base/lazy'
import type { FaceMetrics } from '../face-metrics'
import { fontNameKey } from './font-aliases'

/** Maps the lower byte of a code to the Unicode character that it shows. */
export type SymbolRemapping = ReadonlyMap<number, number>

/**
 * Creates a remapping. Each row has a first code and the characters for it and the following codes, separated by
 * blanks. "-" means that a code has no character. The blank is added to every remapping.
 */
function remapping(rows: readonly (readonly [first: number, characters: string])[]): () => SymbolRemapping {
  return lazy(() => {
    const entries = rows.flatMap(([first, characters]) =>
      characters.split(' ').map((character, index) => [first + index, character.codePointAt(0)!] as const),
    )
    return new Map([[0x20, 0x20], ...entries.filter(([, codePoint]) => codePoint !== 0x2d)])
  })
}

/** Published encoding of the Symbol font. */
const symbol = remapping([
  [0x21, '! ∀ # ∃ % & ∋ ( ) ∗ + , − . /'],
  [0x30, '0 1 2 3 4 5 6 7 8 9 : ; < = > ?'],
  [0x40, '≅ Α Β Χ Δ Ε Φ Γ Η Ι ϑ Κ Λ Μ Ν Ο'],
  [0x50, 'Π Θ Ρ Σ Τ Υ ς Ω Ξ Ψ Ζ [ ∴ ] ⊥ _'],
  [0x60, '‾ α β χ δ ε φ γ η ι ϕ κ λ μ ν ο'],
  [0x70, 'π θ ρ σ τ υ ϖ ω ξ ψ ζ { | } ∼'],
  [0xa0, '€ ϒ ′ ≤ ⁄ ∞ ƒ ♣ ♦ ♥ ♠ ↔ ← ↑ → ↓'],
  [0xb0, '° ± ″ ≥ × ∝ ∂ • ÷ ≠ ≡ ≈ … ⏐ ⎯ ↵'],
  [0xc0, 'ℵ ℑ ℜ ℘ ⊗ ⊕ ∅ ∩ ∪ ⊃ ⊇ ⊄ ⊂ ⊆ ∈ ∉'],
  [0xd0, '∠ ∇ ® © ™ ∏ √ ⋅ ¬ ∧ ∨ ⇔ ⇐ ⇑ ⇒ ⇓'],
  [0xe0, '◊ ⟨ ® © ™ ∑ ⎛ ⎜ ⎝ ⎡ ⎢ ⎣ ⎧ ⎨ ⎩ ⎪'],
  [0xf1, '⟩ ∫ ⌠ ⎮ ⌡ ⎞ ⎟ ⎠ ⎤ ⎥ ⎦ ⎫ ⎬ ⎭'],
])

const wingdings = remapping([
  [0x21, '✎ ✂ ✁ - - - - ☎ ✆ ✉'],
  [0x36, '⌛'],
  [0x3e, '✇ ✍ ✍ ✌'],
  [0x45, '☜ ☞ ☝ ☟ ✋ ☺ - ☹ - ☠ ⚐'],
  [0x51, '✈ ☼ - ❄ ✝ ✞ - ✠ ✡ ☪ ☯ - ☸'],
  [0x5e, '♈ ♉ ♊ ♋ ♌ ♍ ♎ ♏ ♐ ♑ ♒ ♓'],
  [0x6a, '& & ● ❍ ■ □ ❐ ❑ ❒ ⬧ ⧫ ◆ ❖ ⬥ ⌧ - ⌘'],
  [0x80, '⓪ ① ② ③ ④ ⑤ ⑥ ⑦ ⑧ ⑨ ⑩'],
  [0x8b, '⓿ ❶ ❷ ❸ ❹ ❺ ❻ ❼ ❽ ❾ ❿'],
  [0x9e, '· • - ○ ○ ○ ◉ ◎ - ▪ ◻ - ✦ ★ ✶ ✴ ✹ ✵'],
  [0xb1, '⌖ ⟡ ⌑ - ✪ ✰'],
  [0xd5, '⌫ ⌦ - ➢'],
  [0xdf, '← → ↑ ↓ ↖ ↗ ↙ ↘ ⬅ ➔ ⬆ ⬇ ⬉ ⬈ ⬋ ⬊'],
  [0xef, '⇦ ⇨ ⇧ ⇩ ⬄ ⇳ ⬁ ⬀ ⬃ ⬂ ▭ ▫ ✗ ✓ ☒ ☑'],
])

const wingdings2 = remapping([
  [0x4f, '✗ ✓ ☒ ☑'],
  [0x95, '⋅ 🞄 ⦁ ● ○ 🞅 🞇 🞉 ⊙ ⦿ 🞌 🞍 ◾ ■ □'],
])

const wingdings3 = remapping([[0x70, '▲ ▼ △ ▽ ◀ ▶ ◁ ▷ ◣ ◢ ◤ ◥ ◂ ▸ ▴']])

const webdings = remapping([
  [0x21, '🕷 🕸 🕲 🕶 🏆 🎖 🖇 🗨 🗩 🗰 🗱 🌶 🎗 🙾 🙼'],
  [0x30, '🗕 🗖 🗗 ⏴ ⏵ ⏶ ⏷ ⏪ ⏩ ⏮ ⏭ ⏸ ⏹ ⏺ 🗚 🗳'],
  [0x40, '🛠 🏗 🏘 🏙 🏚 🏜 🏭 🏛 🏠 🏖 🏝 🛣 🔍 🏔 👁 👂'],
  [0x50, '🏞 🏕 🛤 🏟 🛳 🕬 🕫 🕨 🔈 🎔 🎕 🗬 🙽 🗭 🗪 🗫'],
  [0x60, '⮔ ✔ 🚲 □ 🛡 📦 🛱 ■ 🚑 🛈 🛩 🛰 🟈 🕴 ⚫ 🛥'],
  [0x70, '🚔 🗘 🗙 ❓ 🛲 🚇 🚍 ⛳ 🛇 ⊖ 🚭 🗮 | 🗯 🗲'],
  [0x80, '🚹 🚺 🛉 🛊 🚼 👽 🏋 ⛷ 🏂 🏌 🏊 🏄 🏍 🏎 🚘 🗠'],
  [0x90, '🛢 💰 🏷 💳 👪 🗡 🗢 🗣 ✯ 🖄 🖅 🖃 🖆 🖹 🖺 🖻'],
  [0xa0, '🕵 🕰 🖽 🖾 📋 🗒 🗓 📖 📚 🗞 🗟 🗃 🗂 🖼 🎭 🎜'],
  [0xb0, '🎘 🎙 🎧 💿 🎞 📷 🎟 🎬 📽 📹 📾 📻 🎚 🎛 📺 💻'],
  [0xc0, '🖥 🖦 🖧 🕹 🎮 🕻 🕼 📟 🖁 🖀 🖨 🖩 🖿 🖪 🗜 🔒'],
  [0xd0, '🔓 🗝 📥 📤 🕳 🌣 🌤 🌥 🌦 ☁ 🌧 🌨 🌩 🌪 🌬 🌫'],
  [0xe0, '🌜 🌡 🛋 🛏 🍽 🍸 🛎 🛍 Ⓟ ♿ 🛆 🖈 🎓 🗤 🗥 🗦'],
  [0xf0, '🗧 🛪 🐿 🐦 🐟 🐕 🐈 🙬 🙮 🙭 🙯 🗺 🌍 🌏 🌎 🕊'],
])

interface SymbolFont {
  /** Families that contain the symbols of the font, best first. */
  readonly families: readonly string[]
  readonly remapping: () => SymbolRemapping
  /** Line metrics of the font itself, as parts of the em. If missing, those of the other family are close enough. */
  readonly lines?: FaceMetrics
}

/** Line metrics of fonts that contain symbols instead of letters. The families that replace them are much higher. */
const signLines: FaceMetrics = { ascender: 0.9, descender: -0.21, height: 1.11 }

const signs = ['Noto Sans Symbols 2', 'Arial']

const symbolFonts = new Map<string, SymbolFont>([
  ['symbol', { families: ['Times New Roman', 'Cambria Math', 'Arial'], remapping: symbol }],
  ['wingdings', { families: signs, remapping: wingdings, lines: signLines }],
  ['wingdings 2', { families: signs, remapping: wingdings2, lines: signLines }],
  ['wingdings 3', { families: signs, remapping: wingdings3, lines: signLines }],
  ['webdings', { families: signs, remapping: webdings, lines: signLines }],
])

export function findSymbolFont(name: string): SymbolFont | undefined {
  return symbolFonts.get(fontNameKey(name))
}

/** Returns the character to draw for a code of a symbol font. A code without a known symbol is returned unchanged. */
export function remapSymbolChar(codePoint: number, remapping: SymbolRemapping): number {
  const isPrivate = codePoint >= 0xf020 && codePoint <= 0xf0ff
  return isPrivate || codePoint < 0x100 ? (remapping.get(codePoint & 0xff) ?? codePoint) : codePoint
}
