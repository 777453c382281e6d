/** The forms of chart records get only the stream. What texts and drawings inside of a chart need besides is found by that. */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import type { DrawingReadState, DrawingWriteState } from '../drawing/drawing-states'

/**
 * Keyed by stream, so that charts in different streams don't get each other's state. The maps are
 * weak and don't keep a finished stream in memory.
 */
const writeStates = new WeakMap<MemoryStream, DrawingWriteState>()
const readStates = new WeakMap<BinaryStreamReader, DrawingReadState>()

function runWith<Stream extends object, State extends { readonly stream: Stream }, Result>(
  states: WeakMap<Stream, State>,
  state: State,
  step: () => Result,
): Result {
  // Calls for the same stream can be nested: the outer state is put back afterwards, even if the
  // step throws. The step has to finish its work before it returns, because the state is gone
  // after that.
  const { stream } = state
  const before = states.get(stream)
  states.set(stream, state)
  try {
    return step()
  } finally {
    if (before) states.set(stream, before)
    else states.delete(stream)
  }
}

export function writeCharts(state: DrawingWriteState, write: () => void): void {
  runWith(writeStates, state, write)
}

export function readCharts<Result>(state: DrawingReadState, read: () => Result): Result {
  return runWith(readStates, state, read)
}

export function writeStateOf(stream: MemoryStream): DrawingWriteState {
  return known(writeStates.get(stream))
}

export function readStateOf(stream: BinaryStreamReader): DrawingReadState {
  return known(readStates.get(stream))
}

/**
 * Fails at once when there is no state, instead of letting a form continue with undefined.
 */
function known<State>(state: State | undefined): State {
  if (!state) throw new Error('Charts are written and read inside of writeCharts and readCharts only')
  return state
}
