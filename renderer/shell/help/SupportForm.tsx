/*
 * Collects a request for support and sends it with support.submit, together with the path of the
 * screen the sender is on. useForm holds the values and is told what to send, what to announce and
 * what to call once it is saved.
 */
import { Send } from 'lucide-react';
import { useLocation } from 'react-router';

import { english } from '../../../shared/i18n/english.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Button, Form, Row, SelectField, TextareaField, TextField, useForm } from '../../kit/index.ts';

/**
 * Keys, not texts: each needs its help.area entry, because the list shows it translated and the
 * request carries it in English.
 */
const AREAS = ['broken', 'cannot', 'figure', 'hardware', 'other'] as const;

export function SupportForm({ onSent }: { onSent: () => void }) {
  const { t } = useT();
  // Only the path goes along as context, without the query.
  const { pathname } = useLocation();
  const form = useForm({
    initial: { area: 'broken' as (typeof AREAS)[number], subject: '', body: '', contact: '' },
    // What remains in texts is the subject and the body. A contact left empty goes as null, not as
    // an empty string.
    save: ({ area, contact, ...texts }) =>
      call('support.submit', {
        ...texts,
        // Whoever reads the request may not speak the sender's language.
        area: english(`help.area.${area}`),
        contact: contact || null,
        context: { screen: pathname },
      }),
    done: ({ reference }) => ({
      title: t('help.support.sent', { reference }),
      body: t('help.support.sent_body'),
    }),
    failed: t('help.support.failed'),
    onSaved: onSent,
  });
  // Both must hold more than blanks before the button can be pressed.
  const { subject, body } = form.values;
  return (
    <Form form={form}>
      <p className="help-note">{t('help.support.intro')}</p>
      <SelectField
        {...form.field('area')}
        label={t('help.support.area')}
        options={AREAS.map((value) => ({ value, label: t(`help.area.${value}`) }))}
      />
      <TextField
        {...form.field('subject')}
        required
        label={t('help.support.subject')}
        placeholder={t('help.support.subject_placeholder')}
      />
      <TextareaField
        {...form.field('body')}
        required
        label={t('help.support.body')}
        hint={t('help.support.body_hint')}
        rows={6}
      />
      <TextField
        {...form.field('contact')}
        label={t('help.support.contact')}
        hint={t('help.support.contact_hint')}
      />
      <Row>
        <Button
          type="submit"
          variant="primary"
          icon={Send}
          loading={form.busy}
          disabled={!subject.trim() || !body.trim()}
        >
          {t('help.support.send')}
        </Button>
      </Row>
    </Form>
  );
}
