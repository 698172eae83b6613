/** How the validity of a package is put to the cashier who chooses one. */
export const packageWords = {
  after: '相对时间内有效，有效期为',
  dates: (first: string, last: string) => `指定时间内有效，有效期为${first}到${last}内有效`,
}
