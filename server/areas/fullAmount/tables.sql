-- Few bills bring gifts: they are found without the others.
CREATE INDEX documents_with_gifts ON documents (store, at) WHERE data ->> 'fullAmount' IS NOT NULL;
