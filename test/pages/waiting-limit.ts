/**
 * Time in ms after which a page test stops waiting. It is long, because it only matters for tests that fail: on a
 * machine with ten times its normal load, a page takes a minute to open.
 */
export const WAITING_LIMIT = 120_000
