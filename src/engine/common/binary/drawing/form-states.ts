/**
 * Finds the state that belongs to a stream while drawings are written or read. The forms of charts and diagrams only
 * get the stream, but texts and drawings inside them need that state.
 */
import type { BinaryStreamReader } from '../../base/binary-stream-reader'
import type { MemoryStream } from '../../base/memory-stream'
import { Kind } from '../../base/records/records'
import type { CShapeTextBody } from '../../drawing/shape-text/shape-text-body'
import type { DrawingReadState, DrawingWriteState } from './drawing-states'
import { readTextBody, writeTextBody } from './text-bodies'

const writeStates = new WeakMap<MemoryStream, DrawingWriteState>()
const readStates = new WeakMap<BinaryStreamReader, DrawingReadState>()

function runWith<Stream extends object, State extends { readonly stream: Stream }, Result>(
  states: WeakMap<Stream, State>,
  state: State,
  step: () => Result,
): Result {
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

export function writeWithState(state: DrawingWriteState, write: () => void): void {
  runWith(writeStates, state, write)
}

export function readWithState<Result>(state: DrawingReadState, read: () => Result): Result {
  return runWith(readStates, state, read)
}

export function writeStateOf(stream: MemoryStream): DrawingWriteState {
  return known(writeStates.get(stream))
}

export function readStateOf(stream: BinaryStreamReader): DrawingReadState {
  return known(readStates.get(stream))
}

function known<State>(state: State | undefined): State {
  if (!state) throw new Error('Such records are written and read inside of writeWithState and readWithState only')
  return state
}

/** File format of a formatted text inside a chart or a diagram. */
class TextBodyKind extends Kind<CShapeTextBody> {
  write(stream: MemoryStream, body: CShapeTextBody): void {
    writeTextBody(writeStateOf(stream), body)
  }

  read(stream: BinaryStreamReader, length = stream.bytesLeft): CShapeTextBody | undefined {
    return stream.readWithin(length, () => readTextBody(readStateOf(stream)))
  }
}

export const textBody = new TextBodyKind()
