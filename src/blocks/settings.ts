// What a page of settings is made of that are saved as soon as they are changed.
export { default as SettingChoice } from './settings/SettingChoice.vue'
export { default as SettingField } from './settings/SettingField.vue'
export { default as SettingsPage } from './settings/SettingsPage.vue'
export { default as SettingSwitch } from './settings/SettingSwitch.vue'
export { settingsKey, useSettings, whenSaved } from './settings/settings.ts'
