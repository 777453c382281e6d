/**
 * Measures the time and memory that large sheets and texts need. Compares them with those of packages that do similar
 * things, and with earlier measurements.
 */
import { spawnSync } from 'node:child_process'
import { type Figures, median } from './alternatives/figures'
import { measureOtherSheets } from './alternatives/other-sheets'
import { installAlternatives } from './alternatives/packages'
import { openTextPages } from './alternatives/texts'

/**
 * Every process and page is measured this many times. With five values the median is the third in
 * order, so up to two disturbed rounds cannot shift a result to an extreme.
 */
const rounds = 5

/**
 * The keys serve as command-line arguments: the comparing process starts this script again with a
 * key, and the child looks its measurement up here. The own modules are imported on demand, so
 * this table does not load them into the process that measures the other package.
 */
const processes: Readonly<Record<string, () => Promise<Figures>>> = {
  'own-sheets': async () => (await import('./alternatives/own-sheets')).measureOwnSheets(),
  'own-texts': async () => (await import('./alternatives/own-texts')).measureOwnTexts(),
  'other-sheets': async () => measureOtherSheets(),
}

interface Goal {
  readonly what: string
  readonly ownValue: number
  readonly otherValue: number
  /** Largest allowed ratio of `ownValue` to `otherValue`. */
  readonly most: number
}

/** Times that an old version took, as multiples of the time of `fixedWork`. */
const before = { open: 2, save: 0.93, read: 1.87, longestFrame: 0.15 }
/** Number of letter images that an old version drew for a typed word. */
const lettersBefore = 25_900

/**
 * A new process for each measurement keeps heap and compiled code of one from affecting the next.
 * `usedMemory` needs `--expose-gc`. Only the last line of the output is parsed, so a measurement
 * may print other lines before it. A child that prints nothing makes `JSON.parse` throw, which
 * ends the comparison.
 */
function runProcess(name: string): Figures {
  const options = ['--expose-gc', '--import', './scripts/source-imports.ts', process.argv[1]!, name]
  const { stdout } = spawnSync(process.execPath, options, { encoding: 'utf8', stdio: ['ignore', 'pipe', 'inherit'] })
  return JSON.parse(stdout.trim().split('\n').at(-1)!) as Figures
}

/**
 * Takes the median of each figure on its own, so the figures of one result can come from different
 * rounds. The names come from the first round, and all rounds must have the same ones.
 */
function medians(all: readonly Figures[]): Figures {
  return Object.fromEntries(Object.keys(all[0]!).map(name => [name, median(all.map(figures => figures[name]!))]))
}

async function compare(): Promise<void> {
  installAlternatives()
  const found = new Map<string, Figures[]>()
  const add = (side: string, figures: Figures): void => void found.set(side, [...(found.get(side) ?? []), figures])
  // Rounds form the outer loop, so a machine that slows down for a while affects all sides and not
  // just one.
  for (let round = 0; round < rounds; round++) for (const name of Object.keys(processes)) add(name, runProcess(name))
  const pages = await openTextPages()
  for (let round = 0; round < rounds; round++) {
    for (const length of ['long', 'short'] as const) {
      // The own page goes first, because `measureOther` shows the paragraphs that were read from
      // it.
      add(`own-${length}`, await pages.measureOwn(length))
      add(`other-${length}`, await pages.measureOther(length))
    }
    add('sheet-page', await pages.measureSheet())
  }
  await pages.close()

  const of = (side: string): Figures => medians(found.get(side)!)
  const [sheets, otherSheets, texts] = [of('own-sheets'), of('other-sheets'), of('own-texts')]
  // Long texts give `heap` and `page`, and short ones give `letters` and `letter`, so no figure is
  // overwritten when the two are merged.
  const [page, otherPage] = [
    { ...of('own-long'), ...of('own-short') },
    { ...of('other-long'), ...of('other-short') },
  ]
  const sheetPage = of('sheet-page')
  const goal = (what: string, ownValue: number, otherValue: number, most: number): Goal => ({
    what,
    ownValue,
    otherValue,
    most,
  })
  // Where the other value is an old version, its multiple of `fixedWork` is converted to this
  // machine. If the fixed work takes 90 ms, the old opening counts as 2 * 90 = 180 ms, and the new
  // one may take 60 ms.
  const goals = [
    goal('a row inserted among 100,000 formulas, ms', sheets.insert!, otherSheets.insert!, 1 / 3),
    goal('undo of the inserted row, ms', sheets.undo!, otherSheets.undo!, 1 / 3),
    goal('100,000 formulas built and calculated, ms', sheets.build!, otherSheets.build!, 1 / 3),
    goal('memory of 100,000 formulas, MB', sheets.memory!, otherSheets.memory!, 1 / 10),
    goal('a sheet opened, ms, and in an old version', sheets.open!, before.open * sheets.fixedWork!, 1 / 3),
    goal('a sheet saved, ms, and in an old version', sheets.save!, before.save * sheets.fixedWork!, 1 / 1.5),
    goal('a chain of 100,000 formulas, ms', sheets.chain!, otherSheets.chain!, 1 / 2),
    goal('heap of 1,000 pages, MB, and the limit', page.heap!, 100, 1),
    goal('memory of the tab with 1,000 pages, MB', page.page!, otherPage.page!, 1.2),
    goal('a text read, ms, and in an old version', texts.read!, before.read * texts.fixedWork!, 1 / 2),
    goal('letters drawn for a word, and in an old version', page.letters!, lettersBefore, 1 / 3),
    goal('a typed letter, ms', page.letter!, otherPage.letter!, 2.7),
    goal(
      'longest frame of a sheet, and in an old version',
      sheetPage.longestFrame!,
      before.longestFrame * sheetPage.slowWork!,
      1 / 2,
    ),
  ]
  for (const { what, ownValue, otherValue, most } of goals) {
    const isMissed = ownValue / otherValue > most
    const numbers = [ownValue, otherValue, ownValue / otherValue, most].map((number, i) =>
      number.toFixed(i < 2 ? 1 : 2).padStart(8),
    )
    console.log(`${what.padEnd(48)} ${numbers.join(' ')}${isMissed ? '  missed' : ''}`)
    // Setting the exit code instead of exiting lets the remaining goals be printed.
    if (isMissed) process.exitCode = 1
  }
}

const measure = processes[process.argv[2] ?? '']
if (measure) console.log(JSON.stringify(await measure()))
else await compare()
