export class Refusal extends Error {
  readonly code: number
  readonly data: unknown

  constructor(message: string, code: number, data: unknown) {
    super(message)
    this.code = code
    this.data = data
  }
}

export function refuse(message: string, code = 400, data: unknown = null): never {
  throw new Refusal(message, code, data)
}
