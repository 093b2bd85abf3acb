import { TextField, type TextFieldProps } from '../ui/TextField';

const DIGITS = 3;

interface HeightInputProps extends Pick<TextFieldProps, 'onSubmit'> {
  placeholder?: string;
  text: string;
  onChange: (text: string) => void;
}

/** Takes nothing but the digits of a height. */
export const HeightInput = ({ placeholder = '170', text, onChange, onSubmit }: HeightInputProps) => (
  <TextField
    label="Height in centimetres"
    placeholder={placeholder}
    keyboardType="number-pad"
    returnKeyType="done"
    value={text}
    onChangeText={(typed) => onChange(typed.replace(/\D/g, '').slice(0, DIGITS))}
    onSubmit={onSubmit}
  />
);
