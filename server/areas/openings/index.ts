import './rules.ts'
