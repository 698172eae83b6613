import type { Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'

const dots = '••••••••'

/** Keys and secrets stay on the server: pages get dots in their place, and send these back with what they save. */
export function keptSecret<Field extends string>(names: Record<Field, string>) {
  const fields = Object.keys(names) as Field[]
  return {
    hidden: (record: Record<Field, string>) => Object.fromEntries(fields.map((field) => [field, record[field] ? dots : ''])),

    /** Without those that nobody has typed anew. */
    typed<Sent extends Fields>(sent: Sent) {
      for (const field of fields) if (sent[field] !== dots && String(sent[field] ?? '').includes('•')) refuse(`请重新输入完整的${names[field]}`)
      return Object.fromEntries(Object.entries(sent).filter(([field, value]) => !(field in names && value === dots))) as Sent
    },
  }
}
