import { useReading } from '#blocks/read.ts'
import { getColumnDefs } from '#store/formfield.ts'
import { getData, type PartnerRow } from '#store/partner.ts'

/** What partners have answered to the store's form, as lines of their rows. */
export function useAnswers() {
  const columns = useReading(async () => {
    const settings = await getData()
    const form = Number(settings.data?.ppc_form_id) || 0
    return form ? getColumnDefs(form) : { ...settings, data: [] }
  })
  return (row: PartnerRow) => (columns.data.value ?? []).map(({ headerName, field }) => [`${headerName}：`, row[field]] as const)
}
