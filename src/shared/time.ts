/** Cards, levels and packages that end at this second or later never end. */
export const NEVER = 2147457847
