import { ask, askAll, change, get, post, removeAll, save, type Fields, type Id, type Operation } from './operation.ts'

/** An answer of a custom form as a list shows it: its title and its key in the row. */
export interface Column {
  headerName: string
  field: string
}

export interface FormField {
  pff_field_attribute: 'input' | 'textarea' | 'select' | 'checkbox' | 'radio'
  pff_field_name: string
  pff_field_label: string
  pff_field_placeholder: string
  pff_field_param: string[]
  pff_is_required: number | string
}

export interface FilledForm {
  memberId?: Id
  otherId?: Id
  /** The form's table. */
  name: string
  /** The answers by field name, with the id of those stored before. */
  fieldTemplateData: Fields
}

export const getFormFieldFormList = askAll<void, { id: Id; pff_form_name: string }>('formfield/v1/field/form-lists')
export const getFormFieldList = ask<{ formId: Id; memberId?: Id; templateId?: Id }, { formField?: { pff_table_name: string; field: FormField[] }; formData?: Fields }>('formfield/v1/field/lists')

const columnDefs = 'formfield/v1/field/column-defs'
/** The columns of the form with the given id, which travels in the address. */
export const getColumnDefs: Operation<Id, Column[]> = Object.assign(
  (id: Id) => ask<void, Column[]>(`${columnDefs}?id=${encodeURIComponent(id)}`)(),
  { method: 'POST', path: columnDefs, byId: true } as const,
)

export const createForm = post<FilledForm, Fields & { id: Id }>('formfield/v1/field/create-form')
export const updateForm = change<FilledForm, Fields & { id: Id }>('formfield/v1/field/update-form')
export const setFormData = (form: FilledForm) => (Number.parseInt(String(form.fieldTemplateData.id), 10) > 0 ? updateForm : createForm)(form)

export const getTemplateList = get<{ formId: Id; page?: number; pSize?: number }, { columnDefs?: Column[] }>('formfield/v1/field/template')
export const delTemplateData = change('formfield/v1/field/del-template')

export const getListData = get('formfield/v1/field')
export const getItemData = get('formfield/v1/field/view')
export const setData = save('formfield/v1/field/')
export const delField = change('formfield/v1/field/del-field')
export const delAll = removeAll('formfield/v1/field/alldel')
