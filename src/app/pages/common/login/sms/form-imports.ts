import { AccountPageComponent } from '@/components/account-page/account-page.component';
import { FormComponent } from '@/components/form/form.component';
import { TextFieldComponent } from '@/components/form/text-field.component';
import { CaptchaRowComponent } from './captcha-row.component';

/** What a page that asks for an SMS code is made of. */
export const FORM_IMPORTS = [AccountPageComponent, CaptchaRowComponent, FormComponent, TextFieldComponent];
