import type { TextInputTarget } from '../src/engine/common/input/text-input/input-target'
import { type MirrorArea, TextMirror } from '../src/engine/common/input/text-input/text-mirror'

const area: MirrorArea = {
  value: '',
  selectionStart: 0,
  selectionEnd: 0,
  selectionDirection: 'none',
  setSelectionRange(start, end) {
    area.selectionStart = start ?? 0
    area.selectionEnd = end ?? 0
  },
}

for (const length of [1_000, 10_000_000]) {
  const [before, after] = ['word '.repeat(length / 10), 'word '.repeat(length / 10)]
  let typed = ''
  const target: TextInputTarget = {
    textAroundCaret: max => ({ before: (before.slice(-max) + typed).slice(-max), after: after.slice(0, max) }),
    replaceAroundCaret: (removed, _after, text) =>
      void (typed = (typed.slice(0, typed.length - removed) + text).slice(-400)),
    endComposition() {},
    inputKind: () => 'text',
  }
  const mirror = new TextMirror(area, () => {})
  mirror.setTarget(target)
  const letters = 100_000
  const start = performance.now()
  for (let i = 0; i < letters; i++) {
    const caret = area.selectionEnd
    area.value = `${area.value.slice(0, caret)}x${area.value.slice(caret)}`
    area.setSelectionRange(caret + 1, caret + 1)
    mirror.takeInput(undefined)
  }
  const microseconds = ((performance.now() - start) * 1000) / letters
  console.log(`a letter typed into ${length} characters`.padEnd(52), `${microseconds.toFixed(2).padStart(8)} µs`)
}
