/*
 * Reads and writes the settings of a document: compatibility, colour map, protection, equations
 * and general settings. `beginSettings` must run before `readSettings`, because it sets the
 * defaults and creates the entry in `readBefore` that the compatibility reader fills. When the
 * document is saved, that entry supplies the flags and settings that the model doesn't know. A
 * document without an entry counts as new and gets the defaults for new documents. Records of
 * unknown types are kept for the document and written back last.
 */
import { BinaryStreamReader } from '../../base/binary-stream-reader'
import { ThemeColorSlot } from '../../base/constants/drawing-codes'
import { propertyList } from '../../base/records/forms'
import { byte, string, uint32 } from '../../base/records/records'
import { ReadResult } from '../../base/records/type-length-records'
import { defaultColorMap } from '../../drawing/format/color-mapping'
import type { Document } from '../../../word/document/document'
import { CCompatibilityOptions, DocumentSettings } from '../../../word/document/document-settings'
import { CompatibilityMode } from '../../../word/text/props/text-constants'
import { storedMathSettings } from '../math/math-settings'
import { storedColor } from './color-records'
import { KeptRecords } from './kept-records'
import { readProtection, writeProtection } from './protection-records'
import type { DocyReadState } from './read-state'
import { CompatibilityRecord, CompatibilitySettingRecord, SettingsProperty, SettingsRecord } from './record-numbers'
import type { DocySaveContext } from './save-context'

const modeSetting = 'compatibilityMode'
/** Name of the owner of the compatibility settings, as the published format has it. */
const settingsUri = 'http://schemas.microsoft.com/office/word'

/** Settings that other programs expect beside the compatibility mode. In new documents they are on. */
const otherSettings = ['overrideTableStyleFontSizeAndJustification', 'enableOpenTypeFeatures', 'doNotFlipMirrorIndents']

/** Bit numbers of the options in the two words of flags, as the published file format defines them. */
const flagBits = [
  { balanceSingleByteDoubleByteWidth: 6, ulTrailSpace: 9, doNotExpandShiftReturn: 10 },
  { useFELayout: 17, splitPgBreakAndParaMark: 27 },
] as const

/** Compatibility flags and settings as they were read. Those without a meaning here are saved again unchanged. */
interface ReadCompatibility {
  /** Both words of flags. */
  readonly words: number[]
  /**
   * Values by name, without the compatibility mode, which is kept in the document settings
   * instead.
   */
  readonly settings: Map<string, string>
}

/**
 * The keys are weak, so the remembered data disappears together with its document.
 */
const readBefore = new WeakMap<Document, ReadCompatibility>()

/**
 * The colour needs its own form, so its entry must come after the spread, which would otherwise
 * replace it.
 */
const storedSettings = propertyList(DocumentSettings, {
  ...SettingsProperty,
  color: [SettingsProperty.color, storedColor],
})

const keptOfSettings = new KeptRecords()

export function writeSettings(context: DocySaveContext): void {
  const { writer, document } = context
  writer.writeItem(SettingsRecord.Compatibility, () => writeCompatibility(context))
  writer.writeItem(SettingsRecord.ColorMap, () => writeColorMap(context))
  writeProtection(context)
  const { math } = document.settings
  if (math) writer.writeValue(SettingsRecord.MathSettings, storedMathSettings, math)
  writer.writeValue(SettingsRecord.Settings, storedSettings, document.settings)
  // Also writes equation settings that couldn't be read, since `readMathSettings` keeps them here
  // under their own record number.
  keptOfSettings.write(document, writer)
}

/** Sets the defaults for a file without settings. Such a file is older than the newest layout rules. */
export function beginSettings({ document }: DocyReadState): void {
  document.settings = new DocumentSettings({ compatibilityMode: CompatibilityMode.Unset }).share()
  // Even a file without settings gets an entry. When it is saved, it is therefore not taken for a
  // new document, and the settings in `otherSettings` are written as '0'.
  readBefore.set(document, { words: [0, 0], settings: new Map() })
}

export function readSettings(state: DocyReadState): void {
  const { stream, reader, document } = state
  // The current settings are shared, so the changes go into a copy that replaces them after the
  // last record. What the file leaves out keeps the value from `beginSettings`.
  const settings = document.settings.copy()
  reader.readRecords(stream.bytesLeft, (type, length) => {
    if (type === SettingsRecord.Compatibility) readCompatibility(state, length, settings)
    else if (type === SettingsRecord.ColorMap) readColorMap(state, length)
    else if (type === SettingsRecord.DocumentProtection) readProtection(state, length)
    else if (type === SettingsRecord.Settings) settings.merge(storedSettings.read(stream, length))
    else if (type === SettingsRecord.MathSettings) readMathSettings(state, length, settings)
    else return keptOfSettings.keep(document, stream, type, length)
    return ReadResult.ReadOk
  })
  document.settings = settings.share()
}

/** Reads the equation settings. Damaged ones don't make the document damaged, and are saved again unchanged. */
function readMathSettings({ stream, document }: DocyReadState, length: number, settings: DocumentSettings): void {
  // The body is taken from the main stream as a whole and read by a reader of its own. Damage is
  // then noted only there, and the main stream stands at the end of the record in both cases.
  // Keeping the body needs a second new reader, because the first has already moved on.
  const body = stream.readBytes(length)
  const reader = new BinaryStreamReader(body)
  const math = storedMathSettings.read(reader, body.length)
  if (!reader.damaged) settings.math = math
  else keptOfSettings.keep(document, new BinaryStreamReader(body), SettingsRecord.MathSettings, body.length)
}

/** Writes the compatibility settings. A document keeps the layout rules that it came with. */
function writeCompatibility({ writer, document }: DocySaveContext): void {
  // Undefined for a document that didn't come from a file.
  const before = readBefore.get(document)
  // The mode comes first, then the three known settings, then the rest of those read. The filter
  // prevents a known setting from being written twice. If a file had only 'enableOpenTypeFeatures'
  // with '1', that stays '1' and the other two become '0'. In a new document all three are '1'.
  const settings = [
    [modeSetting, String(document.compatibilityMode)],
    ...otherSettings.map(name => [name, before ? (before.settings.get(name) ?? '0') : '1'] as const),
    ...[...(before?.settings ?? [])].filter(([name]) => !otherSettings.includes(name)),
  ] as const
  for (const [name, value] of settings) {
    writer.writeItem(CompatibilityRecord.Setting, () => {
      writer.writeValue(CompatibilitySettingRecord.Name, string, name)
      writer.writeValue(CompatibilitySettingRecord.Uri, string, settingsUri)
      writer.writeValue(CompatibilitySettingRecord.Value, string, value)
    })
  }
  const { compatibility: options } = document.settings
  flagBits.forEach((bits, i) => {
    // Starting from the word that was read preserves the bits without a name in `flagBits`.
    let word = before?.words[i] ?? 0
    for (const { name, get } of CCompatibilityOptions.fields) {
      const bit = new Map<string, number>(Object.entries(bits)).get(name)
      // Only the bit of this option changes. With a word of 1536, which has bits 9 and 10, turning
      // `ulTrailSpace` off clears bit 9 and leaves 1024. Options without a bit in this word are
      // skipped and get their turn in the other one.
      if (bit !== undefined) word = get(options) ? word | (1 << bit) : word & ~(1 << bit)
    }
    writer.writeValue(i === 0 ? CompatibilityRecord.FirstFlags : CompatibilityRecord.SecondFlags, uint32, word)
  })
}

function readCompatibility(state: DocyReadState, length: number, settings: DocumentSettings): void {
  const { stream, reader, document } = state
  const options = new CCompatibilityOptions()
  // Relies on `beginSettings`, without which there would be no entry and this line would fail.
  const { words } = readBefore.get(document)!
  reader.readRecords(length, (type, bodyLength) => {
    if (type === CompatibilityRecord.Setting) readSetting(state, bodyLength, settings)
    const wordIndex = [CompatibilityRecord.FirstFlags, CompatibilityRecord.SecondFlags].findIndex(
      flags => flags === type,
    )
    // For records that are not flags the index is -1, so there are no bits and the function
    // returns. This includes a setting that has just been read above.
    const bits = flagBits[wordIndex]
    if (!bits) return ReadResult.ReadOk
    // The whole word is remembered in the array of `readBefore`, so that `writeCompatibility` can
    // start from it.
    const word = (words[wordIndex] = stream.readInt32())
    for (const { name, set } of CCompatibilityOptions.fields) {
      const bit = new Map<string, number>(Object.entries(bits)).get(name)
      if (bit !== undefined) set(options, (word & (1 << bit)) !== 0)
    }
    return ReadResult.ReadOk
  })
  settings.compatibility = options
}

function readSetting({ stream, reader, document }: DocyReadState, length: number, settings: DocumentSettings): void {
  const texts = new Map<number, string>()
  reader.readRecords(length, (type, bodyLength) => {
    // The three texts may come in any order, so they are collected by record number and judged
    // only when all are read.
    texts.set(type, stream.readStringBytes(bodyLength))
    return ReadResult.ReadOk
  })
  const { Name, Uri, Value } = CompatibilitySettingRecord
  const [name, value] = [texts.get(Name), texts.get(Value)]
  // A setting counts only if it has the expected owner, a name and a value.
  if (texts.get(Uri) !== settingsUri || name === undefined || value === undefined) return
  const mode = Number.parseInt(value, 10)
  // A mode such as '15' becomes the number 15. A text that doesn't start with a number gives NaN
  // and leaves the mode as it was.
  if (name !== modeSetting) readBefore.get(document)?.settings.set(name, value)
  else if (Number.isInteger(mode)) settings.compatibilityMode = mode
}

const { accent1, accent2, accent3, accent4, accent5, accent6 } = ThemeColorSlot
const { bg1, bg2, dk1, dk2, folHlink, hlink, lt1, lt2, tx1, tx2 } = ThemeColorSlot
const accents = [accent1, accent2, accent3, accent4, accent5, accent6]
/** Slots of the colour map in the order of their numbers in files. */
const mappedSlots = [...accents, bg1, bg2, folHlink, hlink, tx1, tx2]
/** Theme colours in the order of their numbers in files. */
const themeColors: readonly ThemeColorSlot[] = [...accents, dk1, dk2, folHlink, hlink, lt1, lt2]

function writeColorMap({ writer, document }: DocySaveContext): void {
  // The position of a slot in `mappedSlots` is its property number, and the value is a position in
  // `themeColors`. If `bg1` is mapped to `lt1`, property 6 gets the value 10. Changing the order
  // of either list would change the meaning of files.
  mappedSlots.forEach((slot, type) => {
    const themeSlot = document.colorMap.getSlot(slot)
    const color = themeSlot === undefined ? -1 : themeColors.indexOf(themeSlot)
    // A colour without a number in files is left out.
    if (color >= 0) writer.writeProperty(type, byte, color)
  })
}

function readColorMap({ stream, reader, document }: DocyReadState, length: number): void {
  // Slots that the file leaves out keep their default colour.
  const map = defaultColorMap.copy()
  reader.readProperties(length, type => {
    // The byte is read before the slot is checked, so the stream moves on even for an unknown
    // slot. An unknown slot or colour is then ignored.
    const [slot, color] = [mappedSlots[type], themeColors[stream.readByte()]]
    if (slot !== undefined && color !== undefined) map.setSlot(slot, color)
    return ReadResult.ReadOk
  })
  document.colorMap = map.share()
}
