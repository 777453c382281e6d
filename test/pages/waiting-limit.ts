/**
 * Milliseconds after which a page test gives up on what it waits for. It ends only tests that fail, so it is long: on a
 * machine with ten times as much to do as it can, a page takes a minute to open.
 */
export const WAITING_LIMIT = 120_000
